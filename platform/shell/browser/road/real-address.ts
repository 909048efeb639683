import { domain, leadsOutside, outsideOf, shellPath } from '#platform/shell/wire';

/** The real address that a page means, when it lies outside. A page that asks for its own host may name it as it sees it. */
export function realOutside(address: string | URL): URL | undefined {
  if (!URL.canParse(String(address), document.baseURI)) return undefined;
  const url = new URL(address, document.baseURI);
  if (leadsOutside(url)) return url;
  const outside = outsideOf(url.hostname);
  if (!outside || /^https?:$/.test(url.protocol) || url.pathname.startsWith(shellPath)) return undefined;
  // A socket to the page's own host.
  return new URL(`${outside.origin.replace(/^http/, 'ws')}${url.pathname}${url.search}`);
}

/** An address of the server under its real name, as the page should read it. */
export function realName(address: string): string {
  const url = URL.canParse(address) ? new URL(address) : undefined;
  const outside = url && outsideOf(url.hostname);
  if (outside) return `${outside.origin}${url.pathname}${url.search}${url.hash}`;
  return url?.hostname === domain ? '' : address;
}
