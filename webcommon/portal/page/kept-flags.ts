import { parseUrl } from './parse-url.ts';

/** Where a teacher goes on after a sign-in. */
export const redirectRouteStore = {
  save(route = parseUrl(here()).getPathnameTailWithOmitSearchParams(['currentOrg'])): void {
    if (route) localStorage.setItem('redirectRoute', route);
  },
  get(): string | undefined {
    return localStorage.getItem('redirectRoute') ?? undefined;
  },
  clear(): void {
    localStorage.removeItem('redirectRoute');
  },
};

function here(): string {
  return location.pathname + location.search;
}

/** Whether somebody has signed in since the page was loaded, so that an expired session is worth a new sign-in. */
export const loginFlag = {
  loggedIn(): void {
    localStorage.setItem('loggedIn', 'true');
  },
  isExpiredFromLoggedIn(): boolean {
    return localStorage.getItem('loggedIn') === 'true';
  },
  clear(): void {
    localStorage.removeItem('loggedIn');
  },
};

/** The organisation that was chosen in this tab. */
export const CURRENT_ORG_KEY = 'currentOrgId';

export function setSessionItem(key: string, value: unknown): void {
  try {
    sessionStorage.setItem(key, JSON.stringify(value));
  } catch (error) {
    console.error(`"${key}" can't be kept for this tab`, error);
  }
}

export function getSessionItem(key: string): unknown {
  const text = sessionStorage.getItem(key);
  if (text === null) return undefined;
  try {
    return JSON.parse(text);
  } catch (error) {
    console.error(`What this tab has kept as "${key}" can't be read`, error);
    return undefined;
  }
}
