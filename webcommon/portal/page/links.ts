/** Adds to a query that is there, and stays before the fragment. */
export function withParam(address: string, name: string, value: string): string {
  const [page = '', ...fragment] = address.split('#');
  const joint = page.includes('?') ? '&' : '?';
  return [`${page}${joint}${name}=${encodeURIComponent(value)}`, ...fragment].join('#');
}

/** Opens a web page in a tab that knows nothing of this one. Other addresses come from outside and stay closed. */
export function openPage(address: string): void {
  const { protocol, href } = new URL(address, location.href);
  if (protocol === 'http:' || protocol === 'https:') window.open(href, '_blank', 'noopener,noreferrer');
}
