/** Used if there is no page, as in the main process. */
const NO_PAGE = 'http://localhost';

/** Returns the running page's location; undefined in a process without one. */
export function pageLocation(): { href: string; origin: string } | undefined {
  return globalThis.location;
}

export function localURL(): string {
  return pageLocation()?.href ?? NO_PAGE;
}

/** Returns the running page's origin. Pages from files have none. */
export function pageOrigin(): string | undefined {
  const origin = pageLocation()?.origin;
  return origin && origin !== 'null' ? origin : undefined;
}

/** Returns the running page's origin, or "file://" for pages from files. */
export function localDomain(): string {
  return pageOrigin() ?? getUrlDomain(localURL());
}

/** Returns the origin of an address, or "*" if it has none. */
export function getUrlDomain(address: string): string {
  const url = parse(address);
  if (!url) return '*';
  if (url.protocol === 'file:') return 'file://';
  if (url.host) return `${url.protocol}//${url.host}`;
  return url.origin === 'null' ? 'file://' : url.origin;
}

export function normalizeOrigin(address: string): string {
  const url = parse(address);
  if (!url) return address;
  return url.protocol === 'file:' ? 'file://' : url.origin;
}

export function isFileProtocol(origin: string): boolean {
  return origin === 'null' || origin.startsWith('file://');
}

function parse(address: string): URL | undefined {
  return URL.canParse(address) ? new URL(address) : undefined;
}
