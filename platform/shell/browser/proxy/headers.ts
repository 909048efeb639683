import type { IncomingHttpHeaders } from 'node:http';
import { workerHeader } from '#platform/shell/wire';
import type { Relation } from './site.ts';

export type Headers = Record<string, string>;

/** Belongs to one connection, or is said anew for the other side. */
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
  /** What the system's user reads; nothing where only the browser knows. */
  languages: readonly string[] | undefined;
  cookie: string;
  /** The real origin, where the browser named one. */
  origin: string | undefined;
  referrer: string | undefined;
  relation: Relation;
  destination: string | undefined;
  /** A page is changed on its way, so the browser's own copy of it is of no use. */
  isPage: boolean;
}

/** What the real server hears: the browser's own words, with real names in place of the suite's. */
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

/** Would bind the suite's own names, or is settled by the suite's server. */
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
  /** The asking page's real origin, as the other side heard it, and its name on the suite's server. */
  realOrigin: string;
  localOrigin: string;
  /** Whether cookies went along, whatever the browser was told. */
  cookies: boolean;
}

/**
 * The other side's word on who may read its answer, under the names that the browser knows. The browser enforces it; only
 * that an answer with cookies needs an explicit permission is seen to here, because the cookies are added here.
 */
export function allowedOrigin(from: IncomingHttpHeaders, by: SharingRequest): string | undefined {
  const allowed = from['access-control-allow-origin'];
  if (by.cookies && (allowed === '*' || from['access-control-allow-credentials'] !== 'true')) return undefined;
  if (allowed === '*') return '*';
  return allowed === by.realOrigin ? by.localOrigin : undefined;
}

/** Whether another page may show the answer at all. To the browser all hosts of the suite are one site. */
export function resourcePolicy(from: IncomingHttpHeaders, relation: Relation): string {
  const policy = from['cross-origin-resource-policy'];
  const forbidden =
    (policy === 'same-origin' && relation !== 'same-origin') || (policy === 'same-site' && relation === 'cross-site');
  return forbidden ? 'same-origin' : 'same-site';
}
