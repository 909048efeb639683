import type { OutgoingHttpHeaders } from 'node:http';
import { pipeline } from 'node:stream';
import { detour, outsideOf } from '#platform/shell/wire';
import type { Keys } from '../server/keys.ts';
import type { Locations } from '../server/locations.ts';
import { answer, isolation, type Visit } from '../server/visit.ts';
import type { DeskSession } from '../sessions/session.ts';
import { carryOut, type Errand, originOf } from './errand.ts';
import { allowedOrigin, resourcePolicy, responseHeaders } from './headers.ts';
import { relationOf } from './site.ts';
import { wrapWorker } from './worker-start.ts';

/**
 * What pages ask real servers for besides pages: data, pictures, scripts. The browser judges each request by the hosts'
 * names here just as it would by the real ones, so only the names need translating.
 */
export class OutsideRequests {
  readonly #keys: Keys;
  readonly #locations: Locations;

  constructor(keys: Keys, locations: Locations) {
    this.#keys = keys;
    this.#locations = locations;
  }

  /** Without a passage the page asks its own host. */
  async serve(visit: Visit, session: DeskSession): Promise<void> {
    const { request, response, url, passage, view, referrer } = visit;
    if (request.headers['service-worker'] === 'script') return wrapWorker(response, url);
    const { origin: realHost } = outsideOf(url.hostname)!;
    const host = passage?.host ?? url.hostname;
    const from = this.#locations.toReal(host, '/');
    const isQuestion = request.method === 'OPTIONS' && 'access-control-request-method' in request.headers;
    const cookies = (passage?.cookies ?? true) && !isQuestion;
    const address = `${realHost}${passage?.path ?? url.pathname}${url.search}`;
    const errand: Errand = { address, request, view, session, kind: 'other', from, referrer, cookies };

    const outcome = await carryOut(errand);
    const { headers } = 'answer' in outcome ? outcome.answer : outcome;
    const localOrigin = request.headers.origin ?? `http://${host}:${url.port}`;
    const realOrigin = localOrigin === 'null' ? 'null' : originOf(from);
    const readable = allowedOrigin(headers, { realOrigin, localOrigin, cookies: passage?.cookies ?? false });
    const given: OutgoingHttpHeaders = {
      ...responseHeaders(headers),
      ...isolation,
      'Cross-Origin-Resource-Policy': resourcePolicy(headers, relationOf(from, address)),
      ...(readable && { 'Access-Control-Allow-Origin': readable }),
    };
    if ('answer' in outcome) {
      const { statusCode = 502, statusMessage } = outcome.answer;
      response.writeHead(statusCode, statusMessage, given);
      pipeline(outcome.answer, response, () => {});
      return;
    }
    const next = new URL(outcome.location);
    if (!/^https?:$/.test(next.protocol)) return answer(response, 502);
    const staysHome = passage === undefined && next.origin === realHost;
    const ownPassage = passage?.passage ?? this.#keys.passage(host);
    const location = staysHome ? `${next.pathname}${next.search}` : detour(next, url, ownPassage, cookies);
    answer(response, outcome.status, { ...given, 'Content-Length': 0, Location: location });
  }
}
