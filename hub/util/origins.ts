/** Where there is no page, as in the main process. */
const NO_PAGE = 'http://localhost';

/** The running page, or nothing in a process without one. */
export function pageLocation(): { href: string; origin: string } | undefined {
  return globalThis.location;
}

export function localURL(): string {
  return pageLocation()?.href ?? NO_PAGE;
}

/** The running page's origin, when it has one of its own: pages from files have none. */
export function pageOrigin(): string | undefined {
  const origin = pageLocation()?.origin;
  return origin && origin !== 'null' ? origin : undefined;
}

/** The origin of the running page, "file://" for pages from files. */
export function localDomain(): string {
  return pageOrigin() ?? getUrlDomain(localURL());
}

/** The origin that an address stands for, "*" when it says none. */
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
