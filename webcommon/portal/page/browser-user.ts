import { CookieName, getCookie, setCookie } from './cookies.ts';

/** Value of the cookie while a sign-out that happened without a network still has to reach the identity server. */
const SIGN_OUT_DUE = 'sign-out-due';

/**
 * The teacher who uses this browser, in a cookie that all of the maker's sites share. An app that can't reach the
 * services finds out with it whether its last user is still the current one.
 */
export const browserUser = {
  /** `token` is the session cookie that her profile was loaded with. */
  remember(id: string, token: string): void {
    setCookie(CookieName.USER, `${hashOf(token)} ${id}`);
  },

  /** The teacher's id. Empty if she has signed out, or if somebody has signed in of whom no app knows yet. */
  get id(): string {
    const [hash, id = ''] = getCookie(CookieName.USER).split(' ');
    const token = getCookie(CookieName.SESSION);
    // A session that has only expired leaves no cookie. Nobody else has signed in then.
    return token === '' || hashOf(token) === hash ? id : '';
  },

  forget(): void {
    setCookie(CookieName.USER, '', 0);
  },

  /** Pages can't delete the cookie of the session itself. Without a network, they note that somebody has to. */
  noteDueSignOut(): void {
    setCookie(CookieName.USER, SIGN_OUT_DUE);
  },

  /** False after a new sign-in, which has replaced the session. */
  get isSignOutDue(): boolean {
    return getCookie(CookieName.USER) === SIGN_OUT_DUE && getCookie(CookieName.SESSION) === '';
  },
};

/** A hash that tells sessions apart (32-bit FNV-1a). It is too short to reveal anything about the token. */
function hashOf(token: string): string {
  let hash = 0x811c9dc5;
  for (const character of token) hash = Math.imul(hash ^ character.codePointAt(0)!, 0x01000193);
  return (hash >>> 0).toString(36);
}
