import { request as httpRequest, type IncomingHttpHeaders, type IncomingMessage } from 'node:http';
import { request as httpsRequest } from 'node:https';
import type { LookupFunction } from 'node:net';
import { pipeline } from 'node:stream';
import type { OutgoingRequest } from '#platform/shell';
import type { VirtualView } from '../desktop/view.ts';
import type { SameSiteContext } from '../sessions/cookies.ts';
import type { PageSession } from '../sessions/session.ts';
import { Unreachable } from './failures.ts';
import { type Headers, requestHeaders } from './headers.ts';
import { type Relation, relationOf } from './site.ts';

/** A page's request to a real server. */
export interface UpstreamRequest {
  address: string;
  request: IncomingMessage;
  view: VirtualView | undefined;
  session: PageSession;
  kind: OutgoingRequest['kind'];
  /** The real address of the page that asks; nothing when the main process does. */
  from: string | undefined;
  referrer: string | undefined;
  /** Whether cookies go along and are kept. */
  cookies: boolean;
  /** Milliseconds for which the server may be silent before it answers; without them it may take any time. */
  timeout?: number;
}

export type UpstreamResult =
  | { answer: IncomingMessage }
  /** Another real address, named by the server or by the main process. */
  | { location: string; status: number; headers: IncomingHttpHeaders };

export interface Outgoing {
  address: string;
  method: string;
  headers: Headers;
}

export async function sendUpstream(upstream: UpstreamRequest): Promise<UpstreamResult> {
  const outgoing = await prepare(upstream);
  if ('redirect' in outgoing) {
    // Decided here, so the other side has no say in who may follow.
    const headers = {
      'access-control-allow-origin': originOf(upstream.from),
      'access-control-allow-credentials': 'true',
    };
    return { location: new URL(outgoing.redirect, upstream.address).href, status: 307, headers };
  }
  const answer = await new Promise<IncomingMessage>((resolve, reject) => {
    const sent = send(outgoing, upstream.timeout).on('response', resolve).on('error', reject);
    sent.on('timeout', () => sent.destroy(new Unreachable('ETIMEDOUT')));
    // A page that has begun may pause.
    sent.once('response', () => sent.setTimeout(0));
    pipeline(upstream.request, sent, (error) => error && reject(error));
  });
  if (upstream.cookies) keepCookies(upstream, answer);
  const { statusCode: status = 0, headers } = answer;
  if (![301, 302, 303, 307, 308].includes(status) || headers.location === undefined) return { answer };
  answer.resume();
  return { location: new URL(headers.location, upstream.address).href, status, headers };
}

/** What the main process makes of a request: another address for it, or what goes out. */
export async function prepare(upstream: UpstreamRequest): Promise<{ redirect: string } | Outgoing> {
  const { address, request, view, session, kind } = upstream;
  const described: OutgoingRequest = {
    url: address,
    method: request.method ?? 'GET',
    topUrl: view?.url() ?? '',
    pageId: view?.id,
    kind,
  };
  const decision = await session.hooks.request?.(described);
  if (decision && 'cancel' in decision) throw new Unreachable('CANCELLED');
  if (decision) return decision;
  const headers = headersOf(upstream);
  return { address, method: described.method, headers: (await session.hooks.headers?.(described, headers)) ?? headers };
}

export function send({ address, method, headers }: Outgoing, timeout?: number) {
  const ask = address.startsWith('https:') ? httpsRequest : httpRequest;
  return ask(address, { method, headers, timeout, lookup: lookupLocal(address) });
}

/** The real server's cookies stay here; the browser never holds them. */
export function keepCookies({ session, address }: UpstreamRequest, { headers }: IncomingMessage): void {
  for (const text of headers['set-cookie'] ?? []) session.cookies.take(text, address, 'server');
}

/** A file has no origin that it could tell. */
export function originOf(from: string | undefined): string {
  return from === undefined || from.startsWith('file:') ? 'null' : new URL(from).origin;
}

function headersOf({ address, request, view, session, kind, from, referrer, cookies }: UpstreamRequest): Headers {
  const relation = relationOf(from, address);
  // A redirect to another server takes nothing along that was meant for the first one.
  const isLoad = kind === 'document' && from === undefined && originOf(view?.url()) === originOf(address);
  const asked = isLoad ? view?.loadOptions : undefined;
  const { Cookie: given, ...extra } = asked?.headers ?? {};
  const jar = cookies ? session.cookies.header(address, contextOf(relation, kind, request.method)) : '';
  const headers = requestHeaders(request.rawHeaders, {
    languages: view?.languages,
    userAgent: view?.userAgent() ?? request.headers['user-agent'] ?? '',
    cookie: [given, jar].filter(Boolean).join('; '),
    origin: request.headers.origin && (request.headers.origin === 'null' ? 'null' : originOf(from)),
    referrer: referrer,
    relation,
    destination: kind === 'document' ? 'document' : (request.headers['sec-fetch-dest'] as string | undefined),
    isPage: kind !== 'other',
  });
  return { ...headers, ...extra };
}

function contextOf(relation: Relation, kind: UpstreamRequest['kind'], method: string | undefined): SameSiteContext {
  if (relation !== 'cross-site') return 'strict';
  return kind === 'document' && method === 'GET' ? 'lax' : 'none';
}

/** Names below "localhost" are this machine's everywhere in the browser, but not in every system's name service. */
function lookupLocal(address: string): LookupFunction | undefined {
  if (!new URL(address).hostname.endsWith('.localhost')) return undefined;
  return (_name, { all }, callback) => {
    if (all) callback(null, [{ address: '127.0.0.1', family: 4 }]);
    else callback(null, '127.0.0.1', 4);
  };
}
