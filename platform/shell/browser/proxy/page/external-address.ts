import { isExternal, proxiedOrigin, shellPath } from '#platform/shell/wire';

/** The real address that a page means, when it lies outside. A page that asks for its own host may name it as it sees it. */
export function externalAddress(address: string | URL): URL | undefined {
  if (!URL.canParse(String(address), document.baseURI)) return undefined;
  const url = new URL(address, document.baseURI);
  if (isExternal(url)) return url;
  const outside = proxiedOrigin(url.hostname);
  if (!outside || /^https?:$/.test(url.protocol) || url.pathname.startsWith(shellPath)) return undefined;
  // A socket to the page's own host.
  return new URL(`${outside.origin.replace(/^http/, 'ws')}${url.pathname}${url.search}`);
}
