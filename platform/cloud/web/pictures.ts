/*
 * Makes and checks expiring links to users' drawn pictures. The address carries the expiry time
 * and a signature derived from the user and that time; the handler rebuilds the signature from
 * path and query, compares the two, then looks up the user and draws the SVG. No session is read.
 */
import { derive, findUser, sameText } from '../identity/visitor.ts';
import { refuse } from '../server/answers.ts';
import type { Handler, Services } from '../services.ts';
import { drawPortrait } from './portrait.ts';

/** Returns an address for a user's picture. It needs no sign-in, and expires. */
export function pictureAddress(user: string, { file, places, lifetimes }: Services): string {
  // Whole seconds, the unit the handler compares with. It is text already here, because the same
  // characters must be both signed and sent.
  const expires = String(Math.floor(Date.now() / 1000) + lifetimes.picture);
  const signature = sign(file.records.secret, user, expires);
  return `${places.central('pictures')}/${user}.svg?${new URLSearchParams({ expires, signature })}`;
}

export const showPicture: Handler = (call, services) => {
  const id = /^\/([\w-]+)\.svg$/.exec(call.url.pathname)?.[1] ?? '';
  const query = call.url.searchParams;
  const expires = query.get('expires') ?? '';
  const isSigned = sameText(sign(services.file.records.secret, id, expires), query.get('signature') ?? '');
  if (!isSigned || Number(expires) < Date.now() / 1000) {
    refuse(403, 'quilvane.pictures.expired', 'The address of this picture is not valid, or has expired');
  }
  const user = findUser(services, id);
  if (!user) return refuse(404, 'quilvane.pictures.not.found', 'No such picture');
  // Cross-origin isolated pages may show it too.
  const headers = { 'Content-Type': 'image/svg+xml', 'Cross-Origin-Resource-Policy': 'cross-origin' };
  return { status: 200, headers, body: drawPortrait(user.portrait).text };
};

/**
 * Maker and checker share this, so a changed user or expiry gives a different signature.
 */
function sign(secret: string, user: string, expires: string): string {
  return derive(secret, `picture ${user} ${expires}`);
}
