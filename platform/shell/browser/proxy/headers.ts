import type { IncomingHttpHeaders } from 'node:http';
import { workerHeader } from '#platform/shell/wire';
import type { Relation } from './site.ts';

export type Headers = Record<string, string>;

/** Request headers that belong to one connection, or that are written again for the real server. */
const own = new Set([
  'host',
  'connection',
  'keep-alive',
  'proxy-connection',
  'te',
  'trailer',
  'transfer-encoding',
  'upgrade',
  'cookie',
  'origin',
  'referer',
  'user-agent',
  'sec-fetch-site',
  'sec-fetch-dest',
  workerHeader,
]);

export interface AskedBy {
  userAgent: string;
  /** The user's languages; undefined if only the browser knows them. */
  languages: readonly string[] | undefined;
  cookie: string;
  /** The page's real origin, if the browser sent one. */
  origin: string | undefined;
  referrer: string | undefined;
  relation: Relation;
  destination: string | undefined;
  /** Whether a page is requested. The proxy modifies pages, so the browser's cached copy can't be revalidated. */
  isPage: boolean;
}

/** Returns the headers for the real server: the browser's own, with real names in place of the suite's. */
export function requestHeaders(raw: readonly string[], by: AskedBy): Headers {
  const headers: Headers = {};
  for (let index = 0; index < raw.length; index += 2) {
    const name = raw[index]!;
    const key = name.toLowerCase();
    if (
      own.has(key) ||
      (by.languages && key === 'accept-language') ||
      (by.isPage && (key.startsWith('if-') || key === 'accept-encoding'))
    )
      continue;
    headers[name] = raw[index + 1]!;
  }
  const added = {
    'User-Agent': by.userAgent,
    'Accept-Language': by.languages?.join(', '),
    Cookie: by.cookie,
    Origin: by.origin,
    Referer: by.referrer,
    'Accept-Encoding': by.isPage ? 'gzip, br' : undefined,
    'Sec-Fetch-Site': by.relation,
    'Sec-Fetch-Dest': by.destination,
  };
  for (const [name, value] of Object.entries(added)) if (value) headers[name] = value;
  return headers;
}

/** Response headers that would apply to the suite's own names, or that the suite's server sets itself. */
const keptBack = new Set([
  'connection',
  'keep-alive',
  'proxy-authenticate',
  'proxy-connection',
  'trailer',
  'transfer-encoding',
  'upgrade',
  'set-cookie',
  'location',
  'strict-transport-security',
  'public-key-pins',
  'expect-ct',
  'alt-svc',
  'clear-site-data',
  'nel',
  'report-to',
  'reporting-endpoints',
  'x-frame-options',
  'content-security-policy',
  'content-security-policy-report-only',
  'cross-origin-embedder-policy',
  'cross-origin-embedder-policy-report-only',
  'cross-origin-opener-policy',
  'cross-origin-resource-policy',
  'origin-agent-cluster',
  'access-control-allow-origin',
]);

export function responseHeaders(from: IncomingHttpHeaders): Record<string, string | string[]> {
  const headers: Record<string, string | string[]> = {};
  for (const [name, value] of Object.entries(from)) {
    if (value !== undefined && !keptBack.has(name)) headers[name] = value;
  }
  return headers;
}

export interface SharingRequest {
  /** The requesting page's real origin, as sent to the real server, and its local one. */
  realOrigin: string;
  localOrigin: string;
  /** Whether cookies were sent with the request, whatever the browser was told. */
  cookies: boolean;
}

/**
 * Returns `Access-Control-Allow-Origin` with the local name of the origin that the real server allows. The browser
 * enforces it, except for one rule that is checked here: a response to a request with cookies needs explicit
 * permission, and the browser doesn't know of the cookies, because the proxy adds them.
 */
export function allowedOrigin(from: IncomingHttpHeaders, by: SharingRequest): string | undefined {
  const allowed = from['access-control-allow-origin'];
  if (by.cookies && (allowed === '*' || from['access-control-allow-credentials'] !== 'true')) return undefined;
  if (allowed === '*') return '*';
  return allowed === by.realOrigin ? by.localOrigin : undefined;
}

/**
 * Returns the `Cross-Origin-Resource-Policy`. To the browser all hosts of the suite are one site, so "same-site" must
 * be checked here.
 */
export function resourcePolicy(from: IncomingHttpHeaders, relation: Relation): string {
  const policy = from['cross-origin-resource-policy'];
  const forbidden =
    (policy === 'same-origin' && relation !== 'same-origin') || (policy === 'same-site' && relation === 'cross-site');
  return forbidden ? 'same-origin' : 'same-site';
}
