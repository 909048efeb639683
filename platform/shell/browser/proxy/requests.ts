/*
 * Answers a page's request by asking the real server and translating the answer for the browser.
 * `serve` works out the real address and the real page behind the request and hands them to
 * `sendUpstream`. It then streams the answer with adapted headers, or turns a redirect into one
 * that the browser can follow by local names.
 */
import type { OutgoingHttpHeaders } from 'node:http';
import { pipeline } from 'node:stream';
import { proxiedOrigin, proxyAddress } from '#platform/shell/wire';
import type { AccessKeys } from '../server/access-keys.ts';
import type { AddressMap } from '../server/address-map.ts';
import { answer, type Exchange, isolation } from '../server/exchange.ts';
import type { PageSession } from '../sessions/session.ts';
import { allowedOrigin, resourcePolicy, responseHeaders } from './headers.ts';
import { wrapWorker } from './service-worker.ts';
import { relationOf } from './site.ts';
import { originOf, sendUpstream, type UpstreamRequest } from './upstream-request.ts';

/**
 * Serves everything that pages request from real servers except pages: data, pictures, scripts. The browser checks each
 * request by the local host names as it would by the real ones, so only the names need translating.
 */
export class ProxiedRequests {
  readonly #keys: AccessKeys;
  readonly #addressMap: AddressMap;

  constructor(keys: AccessKeys, addressMap: AddressMap) {
    this.#keys = keys;
    this.#addressMap = addressMap;
  }

  /** Serves a request. Without a proxy path it is for the page's own host. */
  async serve(exchange: Exchange, session: PageSession): Promise<void> {
    const { request, response, url, proxyPath, view, referrer } = exchange;
    // The wrapper imports the original script itself, by a second request without this header.
    if (request.headers['service-worker'] === 'script') return wrapWorker(response, url);
    const { origin: realHost } = proxiedOrigin(url.hostname)!;
    const host = proxyPath?.host ?? url.hostname;
    const from = this.#addressMap.toReal(host, '/');
    // A CORS preflight, which must not carry cookies, whatever the proxy path says.
    const isQuestion = request.method === 'OPTIONS' && 'access-control-request-method' in request.headers;
    const cookies = (proxyPath?.cookies ?? true) && !isQuestion;
    const address = `${realHost}${proxyPath?.path ?? url.pathname}${url.search}`;
    const upstream: UpstreamRequest = { address, request, view, session, kind: 'other', from, referrer, cookies };

    const outcome = await sendUpstream(upstream);
    const { headers } = 'answer' in outcome ? outcome.answer : outcome;
    // Browsers leave out `Origin` for plain requests to the page's own host, so it is put together
    // from the local address. An opaque origin stays `null` on the real side.
    const localOrigin = request.headers.origin ?? `http://${host}:${url.port}`;
    const realOrigin = localOrigin === 'null' ? 'null' : originOf(from);
    const readable = allowedOrigin(headers, { realOrigin, localOrigin, cookies: proxyPath?.cookies ?? false });
    const given: OutgoingHttpHeaders = {
      ...responseHeaders(headers),
      ...isolation,
      'Cross-Origin-Resource-Policy': resourcePolicy(headers, relationOf(from, address)),
      ...(readable && { 'Access-Control-Allow-Origin': readable }),
    };
    if ('answer' in outcome) {
      const { statusCode = 502, statusMessage } = outcome.answer;
      response.writeHead(statusCode, statusMessage, given);
      // `pipeline` destroys both streams if one fails. The status has been sent by then, so the
      // callback has nothing left to report.
      pipeline(outcome.answer, response, () => {});
      return;
    }
    const next = new URL(outcome.location);
    if (!/^https?:$/.test(next.protocol)) return answer(response, 502);
    // A redirect within the page's own host stays a plain path such as `/a?b=1`. Any other gets a
    // proxied address, with the prefix that the request came with or, without one, that of the
    // host.
    const staysHome = proxyPath === undefined && next.origin === realHost;
    const prefix = proxyPath?.prefix ?? this.#keys.proxyPrefix(host);
    const location = staysHome ? `${next.pathname}${next.search}` : proxyAddress(next, url, prefix, cookies);
    answer(response, outcome.status, { ...given, 'Content-Length': 0, Location: location });
  }
}
