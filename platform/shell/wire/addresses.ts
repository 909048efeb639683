/** The screen's host name. Every app has one below it: the suite's own a word, each page from outside its real host's. */
export const domain = 'tessaro.localhost';

/** Under this path a host hands out what belongs to the shell rather than to its pages. */
export const shellPath = '/.tessaro/';

const ticketPattern = /([?&])tessaro-ticket=([\w-]+)(&|(?=#|$))/;

/** A frame's first address lets it in with a ticket, which is taken out before the page can see it. */
export function addTicket(address: string, ticket: string): string {
  const [, before = '', hash = ''] = /^([^#]*)(.*)$/s.exec(address) ?? [];
  return `${before}${before.includes('?') ? '&' : '?'}tessaro-ticket=${ticket}${hash}`;
}

/** The rest of the address stays letter for letter as it was. */
export function takeTicket(address: string): { address: string; ticket: string | undefined } {
  const ticket = ticketPattern.exec(address)?.[2];
  return { address: address.replace(ticketPattern, (_all, sign, _ticket, next) => (next === '&' ? sign : '')), ticket };
}

/** Marks the names of outside hosts; what follows in the same label names the cookie store. */
const proxyMark = 'web';

const schemes = { 'http:': 'http', 'https:': 'https', 'ws:': 'http', 'wss:': 'https' } as const;

/** An outside origin together with the cookie store in which it is visited: each has browser storage of its own. */
export interface ProxiedOrigin {
  origin: string;
  /** A short name of the cookie store; empty for the default one. */
  store: string;
}

/**
 * The name under which an outside host is reached, the same after every start:
 * `https://www.example.com:8443` is `www.example.com.https-8443.web.tessaro.localhost`.
 */
export function proxyHost(url: URL, store: string): string | undefined {
  const scheme = schemes[url.protocol as keyof typeof schemes];
  if (!scheme || !url.hostname) return undefined;
  // The colons of an IPv6 address can't stand in a name.
  const host = url.hostname.startsWith('[') ? `x${url.hostname.slice(1, -1).replaceAll(':', '-')}.six` : url.hostname;
  const port = url.port && `-${url.port}`;
  return `${host}.${scheme}${port}.${proxyMark}${store && `-${store}`}.${domain}`;
}

/** Turns `proxyHost` round; nothing for the names of the suite's own apps. */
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
 * Where a page's own request to the outside goes instead: to the name of its host, under the proxy prefix of the page
 * that asks, and whether it brings cookies. Everything else of the request stays, so the browser judges it as it would there.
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
