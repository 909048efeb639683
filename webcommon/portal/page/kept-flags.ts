import { parseUrl } from './parse-url.ts';

/** Remembers the page to return to after a sign-in. */
export const redirectRouteStore = {
  save(route = parseUrl(here()).getPathnameTailWithOmitSearchParams(['currentOrg'])): void {
    if (route) keep(localStorage, 'redirectRoute', route);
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

/**
 * Remembers that somebody has signed in since the page was loaded. Only then does an expired session lead to the
 * sign-in.
 */
export const loginFlag = {
  loggedIn(): void {
    keep(localStorage, 'loggedIn', 'true');
  },
  isExpiredFromLoggedIn(): boolean {
    return localStorage.getItem('loggedIn') === 'true';
  },
  clear(): void {
    localStorage.removeItem('loggedIn');
  },
};

/** Storage key of the organisation that was chosen in this tab. */
export const CURRENT_ORG_KEY = 'currentOrgId';

export function setSessionItem(key: string, value: unknown): void {
  keep(sessionStorage, key, JSON.stringify(value));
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

/** The browser's storage may be full. The page works without the stored value, too. */
function keep(storage: Storage, key: string, text: string): void {
  try {
    storage.setItem(key, text);
  } catch (error) {
    console.error(`"${key}" can't be kept in this browser`, error);
  }
}
