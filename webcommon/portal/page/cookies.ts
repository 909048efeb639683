import { maxCookieAge, whiteboardUserCookie } from '#common';
import { appOrigin, getConfigValue } from './addresses.ts';

/** Cookies that the maker's sites share. */
export const CookieName = {
  SESSION: 'XSRF-TOKEN',
  MASQUERADE: 'qvn:masquerade',
  CONSENT: 'CookieConsent',
  SNOOZED_ALERTS: 'snoozed-alerts',
  CURRENT_ORG: 'currentOrgId',
  USER: 'qvn:user',
  WHITEBOARD_USER: whiteboardUserCookie,
} as const;

/** The last two labels of the page's host name. All of the maker's sites are in this domain. */
export function getCookieDomain(): string {
  return getConfigValue('COOKIE_DOMAIN') || new URL(appOrigin()).hostname.split('.').slice(-2).join('.');
}

export function getCookie(name: string): string {
  const entry = cookieEntries().find((each) => each.startsWith(`${name}=`));
  if (!entry) return '';
  const value = entry.slice(name.length + 1);
  try {
    return decodeURIComponent(value);
  } catch {
    return value;
  }
}

export function cookieNames(): string[] {
  return cookieEntries().map((entry) => entry.split('=')[0]!);
}

/** Sets a cookie for all of the maker's sites, for as long as browsers allow. */
export function setCookie(name: string, value: string, maxAge = maxCookieAge): void {
  const secure = location.protocol === 'https:' ? '; Secure' : '';
  // biome-ignore lint/suspicious/noDocumentCookie: the Cookie Store API is missing in some browsers
  document.cookie = `${name}=${encodeURIComponent(value)}; Domain=${getCookieDomain()}; Path=/; Max-Age=${maxAge}; SameSite=Lax${secure}`;
}

export function deleteCookie(name: string): void {
  const expired = `${name}=; domain=${getCookieDomain()}; path=/; max-age=0;`;
  // A partitioned cookie and an ordinary one can exist with the same name, so delete both.
  // biome-ignore lint/suspicious/noDocumentCookie: the Cookie Store API can't name a partitioned cookie everywhere.
  document.cookie = `${expired} Secure; Partitioned;`;
  // biome-ignore lint/suspicious/noDocumentCookie: as above
  if (getCookie(name)) document.cookie = expired;
}

/** Returns the token of the web session. Without one, calls `onMissing` and throws. */
export function getXsrfToken(onMissing?: () => void): string {
  const token = getCookie(CookieName.SESSION);
  if (token) return token;
  onMissing?.();
  throw new Error('unauthenticated');
}

export function hasMasqueradeCookie(): boolean {
  return getCookie(CookieName.MASQUERADE) !== '';
}

export function getCookieConsentValue(): string {
  return getCookie(CookieName.CONSENT);
}

export function hasStatisticsConsent(): boolean {
  return getCookieConsentValue()
    .split(',')
    .some((piece) => piece.includes('statistics:true'));
}

function cookieEntries(): string[] {
  return document.cookie
    .split(';')
    .map((entry) => entry.trim())
    .filter(Boolean);
}
