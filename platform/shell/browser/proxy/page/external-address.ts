import { isExternal, proxiedOrigin, shellPath } from '#platform/shell/wire';

/**
 * Returns the real address that a page asks for if it is an external one. The page may name its own host by the local
 * name.
 */
export function externalAddress(address: string | URL): URL | undefined {
  if (!URL.canParse(String(address), document.baseURI)) return undefined;
  const url = new URL(address, document.baseURI);
  if (isExternal(url)) return url;
  const outside = proxiedOrigin(url.hostname);
  if (!outside || /^https?:$/.test(url.protocol) || url.pathname.startsWith(shellPath)) return undefined;
  // A socket to the page's own host.
  return new URL(`${outside.origin.replace(/^http/, 'ws')}${url.pathname}${url.search}`);
}
