import type { Remover } from '#common';
import { shell } from '#platform/shell';
import { configuredAddress, originAfterSignIn, originOf } from './addresses.ts';

/** The permissions that the whiteboard and the engagement app need. */
const defaultPermissions: ReadonlySet<string> = new Set([
  'media',
  'fullscreen',
  'clipboard-read',
  'clipboard-sanitized-write',
]);

const appKeys = ['ZT_SINGLE_PLAYER_URL', 'ENGAGEMENT_URL'] as const;

/**
 * Whether a page gets a permission. The suite's own pages, the cloud's web apps and the whiteboard to which a sign-in
 * leads get camera, microphone, clipboard and full screen. A page at the exact address of an app gets every permission.
 */
export function isPermissionGranted(permission: string, url: string, apps: readonly string[], signIn = ''): boolean {
  if (!URL.canParse(url)) return false;
  const { origin, search, protocol } = new URL(url);
  const isTrusted = protocol === 'file:' || originAfterSignIn(signIn) === origin;
  if (isTrusted && defaultPermissions.has(permission)) return true;
  return apps
    .filter((app) => originOf(app) === origin)
    .some((app) => defaultPermissions.has(permission) || new URL(app).search === search);
}

export function grantPermissions(): Remover {
  const session = shell().sessions.default;
  const decide = (permission: string, url: string) =>
    isPermissionGranted(permission, url, appKeys.map(configuredAddress), configuredAddress('ZT_OAUTH_REDIRECT_URL'));
  const removers = [session.onPermissionCheck(decide), session.onPermissionRequest(decide)];
  return () => {
    for (const remove of removers) remove();
  };
}
