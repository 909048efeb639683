import { createHmac, timingSafeEqual } from 'node:crypto';
import { guest, maxCookieAge, whiteboardUserCookie } from '#common';
import type { Credentials, User } from '../records.ts';
import { refuse } from '../server/answers.ts';
import { type Call, cookiesNamed, formOf } from '../server/call.ts';
import { domain } from '../service-addresses.ts';
import type { Services } from '../services.ts';
import { isValid } from './grants.ts';
import type { Bearer } from './tokens.ts';

/** Refuses requests without the API key of one of these apps. */
export function requireKey(call: Call, { file }: Services, ...apps: readonly (keyof Credentials['keys'])[]): void {
  const { keys } = file.records.credentials[call.stage];
  const key = call.headers['x-api-key'] ?? '';
  if (!apps.some((app) => sameText(keys[app], key))) refuse(403, 'quilvane.gateway.forbidden', 'Forbidden');
}

export async function requireBearer(call: Call, { tokens }: Services): Promise<Bearer> {
  const token = /^Bearer (.+)$/i.exec(call.headers.authorization ?? '')?.[1];
  if (token === undefined) return refuse(401, 'quilvane.auth.missing.jwt', 'The request brings no token');
  return (
    (await tokens.read(token, call.stage)) ??
    refuse(401, 'quilvane.auth.invalid.jwt', 'The token is not valid, or has expired')
  );
}

/**
 * Returns the signed-in user, or refuses the request. The maker's apps send an id token. Its web pages send the
 * session's cookies, and repeat the anti-forgery token in a header, which other sites can neither read nor send.
 */
export async function requireAccount(call: Call, services: Services): Promise<User> {
  const { authorization } = call.headers;
  if (authorization === undefined || /^Bearer /i.test(authorization)) {
    const { user } = await requireBearer(call, services);
    return findUser(services, user) ?? refuse(401, 'quilvane.auth.invalid.jwt', 'The account is gone');
  }
  const sent = cookiesNamed(call, 'XSRF-TOKEN').some((token) => sameText(token, authorization));
  const session = cookiesNamed(call, 'qvn:sess').find((one) =>
    sameText(antiForgeryToken(services, one), authorization),
  );
  return (
    (sent && session !== undefined && userOfSession(services, session)) ||
    refuse(401, 'quilvane.auth.invalid.session', 'The session is not valid, or has expired')
  );
}

/**
 * Returns the user who is signed in with this browser. Her session only counts together with its anti-forgery token:
 * a page that signs her out without a network can't delete the cookie of the session, but that of the token.
 */
export function userOfBrowser(call: Call, services: Services): User | undefined {
  const tokens = cookiesNamed(call, 'XSRF-TOKEN');
  return cookiesNamed(call, 'qvn:sess')
    .filter((session) => tokens.some((token) => sameText(token, antiForgeryToken(services, session))))
    .map((session) => userOfSession(services, session))
    .find(Boolean);
}

/**
 * The session, the token that pages send with it, and the teacher's id. Her web apps set the last one, to show her own
 * lists when they can't ask who is signed in.
 */
const sessionCookies = ['qvn:sess', 'XSRF-TOKEN', 'qvn:user'] as const;

/** Starts a browser's session. Returns the cookies to set. */
export function startSession(services: Services, user: string): string[] {
  const { webSession } = services.lifetimes;
  const session = services.grants.issue('session', { user }, webSession);
  const expires = new Date(Date.now() + webSession * 1000);
  return [
    `${cookie('qvn:sess', session, expires)}; HttpOnly`,
    cookie('XSRF-TOKEN', antiForgeryToken(services, session), expires),
  ];
}

/**
 * Signs in a user who has chosen an account. Returns the cookies to set. The sessions of another user in this browser
 * end: a masquerade session, and the one of the whiteboard.
 */
export function signIn(call: Call, services: Services, user: string): string[] {
  const isMasquerade = cookiesNamed(call, 'qvn:masquerade').length > 0;
  const isOthersWhiteboard =
    whiteboardCookiesOf(call).length > 0 &&
    !cookiesNamed(call, whiteboardUserCookie).includes(visitorId(services, user));
  return [...(isMasquerade || isOthersWhiteboard ? endSession(call, services) : []), ...startSession(services, user)];
}

/** The tokens of the whiteboard's own session. The engagement app uses them too. */
const whiteboardTokens = ['Access-Token', 'Refresh-Token'] as const;

/** The names of the cookies that belong to a session of the whiteboard. */
function whiteboardCookiesOf(call: Call): string[] {
  return [...whiteboardTokens, whiteboardUserCookie].filter((name) =>
    cookiesNamed(call, name).some((value) => value !== guest),
  );
}

/** Starts the whiteboard's session in a browser. Returns the cookies to set. */
export function startWhiteboardSession(services: Services, user: string): string[] {
  const { webSession } = services.lifetimes;
  const expires = new Date(Date.now() + webSession * 1000);
  const tokens = whiteboardTokens.map((name) => {
    const token = services.grants.issue('session', { user }, webSession);
    return `${cookie(name, token, expires)}; HttpOnly`;
  });
  return [...tokens, cookie(whiteboardUserCookie, visitorId(services, user), expires)];
}

/**
 * Returns the user who is signed in at the whiteboard, by its cookies. The engagement app uses them too. They only count
 * together with `Visitor`, which is the one that a page changes when it signs her out without a network.
 */
export function userOfWhiteboard(call: Pick<Call, 'cookies'>, services: Services): User | undefined {
  const visitors = cookiesNamed(call, whiteboardUserCookie);
  return cookiesNamed(call, 'Refresh-Token')
    .map((token) => userOfSession(services, token))
    .find((user) => user && visitors.includes(visitorId(services, user.id)));
}

/**
 * The whiteboard's page stores each teacher's boards separately, even when it can't ask who is signed in. This id alone
 * gives no access to anything.
 */
function visitorId({ file }: Services, user: string): string {
  return derive(file.records.secret, `visitor ${user}`);
}

/** Whether the anti-forgery token belongs to the browser's session. */
export function mayEndSession(call: Call, services: Services, token: string): boolean {
  return cookiesNamed(call, 'qvn:sess').some((session) => sameText(antiForgeryToken(services, session), token));
}

/**
 * Ends all sessions of a browser, also the whiteboard's. Returns the cookies that delete theirs, and the one that tells
 * the whiteboard's open pages of it.
 */
export function endSession(call: Call, { grants }: Services): string[] {
  for (const name of ['qvn:sess', ...whiteboardTokens]) {
    for (const session of cookiesNamed(call, name)) grants.redeem('session', session);
  }
  for (const secret of cookiesNamed(call, 'qvn:masquerade')) grants.redeem('masquerade', secret);
  const known = whiteboardCookiesOf(call);
  const names = [...sessionCookies, 'qvn:masquerade', ...known.filter((name) => name !== whiteboardUserCookie)];
  return [
    ...names.map((name) => cookie(name, '', new Date(0))),
    ...(known.length > 0 ? [cookie(whiteboardUserCookie, guest, new Date(Date.now() + maxCookieAge * 1000))] : []),
  ];
}

/**
 * Reads a form, and refuses it unless it comes from one of the cloud's own pages. Other sites can't read the proof in
 * those.
 */
export function requireOwnForm(call: Call, services: Services): URLSearchParams {
  const form = formOf(call);
  if (!sameText(form.get('proof') ?? '', formProof(services))) {
    refuse(403, 'quilvane.form.foreign', 'This form did not come from a page of Quilvane');
  }
  return form;
}

export function formProof({ file }: Services): string {
  return derive(file.records.secret, 'form');
}

export function findUser({ file }: Services, id: string | null | undefined): User | undefined {
  return file.records.users.find((user) => user.id === id);
}

export function sameText(one: string, other: string): boolean {
  const [a, b] = [Buffer.from(one), Buffer.from(other)];
  return a.length === b.length && timingSafeEqual(a, b);
}

function userOfSession(services: Services, session: string): User | undefined {
  const grant = services.grants.find('session', session);
  return grant && isValid(grant) ? findUser(services, grant.data.user) : undefined;
}

function antiForgeryToken({ file }: Services, session: string): string {
  return derive(file.records.secret, `session ${session}`);
}

/** Derives a text from a secret, so that only the cloud can create it. */
export function derive(secret: string, purpose: string): string {
  return createHmac('sha256', secret).update(purpose).digest('base64url');
}

/** Returns a cookie for all services. It isn't marked secure, because the local cloud uses plain HTTP. */
export function cookie(name: string, value: string, expires: Date): string {
  return `${name}=${value}; Domain=${domain}; Path=/; Expires=${expires.toUTCString()}; SameSite=Lax`;
}
