/**
 * The screen's host name. All others are subdomains: a word for each app of the suite, and a translated name for each
 * external host.
 */
export const domain = 'tessaro.localhost';

/** The path on every host for the shell's own resources. */
export const shellPath = '/.tessaro/';

const ticketPattern = /([?&])tessaro-ticket=([\w-]+)(&|(?=#|$))/;

/** Adds a ticket to an address, with which a frame may load it. It is removed before the page can see it. */
export function addTicket(address: string, ticket: string): string {
  const [, before = '', hash = ''] = /^([^#]*)(.*)$/s.exec(address) ?? [];
  return `${before}${before.includes('?') ? '&' : '?'}tessaro-ticket=${ticket}${hash}`;
}

/** Removes the ticket from an address, and leaves the rest exactly as it was. */
export function takeTicket(address: string): { address: string; ticket: string | undefined } {
  const ticket = ticketPattern.exec(address)?.[2];
  return { address: address.replace(ticketPattern, (_all, sign, _ticket, next) => (next === '&' ? sign : '')), ticket };
}

/** Marks the local names of external hosts. The rest of the same label names the cookie store. */
const proxyMark = 'web';

const schemes = { 'http:': 'http', 'https:': 'https', 'ws:': 'http', 'wss:': 'https' } as const;

/** An external origin, and the cookie store in which it is visited. The browser storage is separate for each store. */
export interface ProxiedOrigin {
  origin: string;
  /** A short name of the cookie store; empty for the default one. */
  store: string;
}

/**
 * Returns the local name of an external host. It is the same after every start:
 * `https://www.example.com:8443` becomes `www.example.com.https-8443.web.tessaro.localhost`.
 */
export function proxyHost(url: URL, store: string): string | undefined {
  const scheme = schemes[url.protocol as keyof typeof schemes];
  if (!scheme || !url.hostname) return undefined;
  // A host name can't contain the colons of an IPv6 address.
  const host = url.hostname.startsWith('[') ? `x${url.hostname.slice(1, -1).replaceAll(':', '-')}.six` : url.hostname;
  const port = url.port && `-${url.port}`;
  return `${host}.${scheme}${port}.${proxyMark}${store && `-${store}`}.${domain}`;
}

/** Reverses `proxyHost`; undefined for the names of the suite's own apps. */
export function proxiedOrigin(hostname: string): ProxiedOrigin | undefined {
  const parts = /^(.+)\.(https?)(?:-(\d+))?\.web(?:-([a-z0-9-]+))?\.tessaro\.localhost$/.exec(hostname);
  if (!parts) return undefined;
  const [, name = '', scheme, port, store = ''] = parts;
  const six = /^x([0-9a-f-]+)\.six$/.exec(name)?.[1];
  const host = six === undefined ? name : `[${six.replaceAll('-', ':')}]`;
  const address = `${scheme}://${host}${port ? `:${port}` : ''}`;
  return URL.canParse(address) ? { origin: new URL(address).origin, store } : undefined;
}

/**
 * Returns the proxied address of a page's external request: on the local name of its host, under the requesting page's
 * proxy prefix, with a flag for cookies. The rest of the request stays the same, so that the browser applies the same
 * rules.
 */
export function proxyAddress(
  url: URL,
  from: { hostname: string; port: string },
  prefix: string,
  cookies: boolean,
): string {
  const host = proxyHost(url, proxiedOrigin(from.hostname)?.store ?? '');
  const scheme = url.protocol.startsWith('ws') ? 'ws' : 'http';
  return `${scheme}://${host}:${from.port}${prefix}${cookies ? 'i' : 'o'}${url.pathname}${url.search}`;
}

/** Whether an address leads out of the suite's server. */
export function isExternal(url: URL): boolean {
  return /^(https?|wss?):$/.test(url.protocol) && url.hostname !== domain && !url.hostname.endsWith(`.${domain}`);
}
