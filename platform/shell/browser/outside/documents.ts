import { randomBytes } from 'node:crypto';
import type { IncomingMessage, OutgoingHttpHeaders } from 'node:http';
import { pipeline, type Readable, type Transform } from 'node:stream';
import { createBrotliDecompress, createGunzip, createInflate } from 'node:zlib';
import { domain, shellPath } from '#platform/shell/wire';
import { firstTag } from '../server/first-script.ts';
import type { Locations } from '../server/locations.ts';
import { answer, isolation, type Visit } from '../server/visit.ts';
import type { Ways } from '../server/ways.ts';
import type { DeskSession } from '../sessions/session.ts';
import { carryOut } from './errand.ts';
import { responseHeaders } from './headers.ts';
import { beginPage } from './page-start.ts';
import { type PolicyHosts, translatePolicy } from './policy.ts';

const decoders: Record<string, () => Transform> = {
  gzip: createGunzip,
  'x-gzip': createGunzip,
  deflate: createInflate,
  br: createBrotliDecompress,
};

/** Pages from outside. Each begins with the shell's script, and where it redirects to is decided here. */
export class OutsideDocuments {
  readonly #locations: Locations;
  readonly #ways: Ways;

  constructor(locations: Locations, ways: Ways) {
    this.#locations = locations;
    this.#ways = ways;
  }

  async serve(visit: Visit, session: DeskSession): Promise<void> {
    const { request, response, url, view, kind, from } = visit;
    const isLoad = kind === 'document' && from === undefined;
    const referrer = visit.referrer ?? (isLoad ? view?.loadOptions.referrer : undefined);
    const address = this.#locations.toReal(url.hostname, `${url.pathname}${url.search}`);
    const outcome = await carryOut({ address, request, view, session, kind, from, referrer, cookies: true });
    if ('answer' in outcome) return this.#show(visit, outcome.answer, referrer);
    const own = kind === 'document';
    const followed = !own || !view || view.mayFollow(outcome.location);
    const entry = { view: view?.id, own, from, referrer };
    const next = followed ? this.#ways.follow(outcome.location, session.partition, entry) : undefined;
    if (next) return answer(response, outcome.status, { Location: next });
    // The frame keeps the document that it has.
    if (own) view?.failLoad(outcome.location, -3, 'ERR_ABORTED');
    answer(response, 204);
  }

  #show({ response, url }: Visit, received: IncomingMessage, referrer: string | undefined): void {
    const { statusCode = 502, statusMessage, headers } = received;
    const given: OutgoingHttpHeaders = { ...responseHeaders(headers), ...isolation, 'Cache-Control': 'no-store' };
    const isPage = /^text\/html\b/i.test(headers['content-type'] ?? '');
    if (!isPage) {
      response.writeHead(statusCode, statusMessage, given);
      pipeline(received, response, () => {});
      return;
    }
    const nonce = randomBytes(16).toString('base64');
    const hosts: PolicyHosts = {
      real: new URL(this.#locations.toReal(url.hostname, '/')).origin,
      own: url.origin,
      all: `*.${domain}:${url.port}`,
      path: shellPath,
      nonce,
    };
    const policy = headers['content-security-policy'];
    const { 'content-length': _length, 'content-encoding': encoding, ...kept } = given;
    response.writeHead(statusCode, statusMessage, {
      ...kept,
      ...(policy && { 'Content-Security-Policy': translatePolicy(String(policy), hosts) }),
    });
    const begin = beginPage(firstTag(nonce, referrer), (own) => translatePolicy(own, hosts));
    pipeline(decode(received, String(encoding ?? '')), begin, response, () => {});
  }
}

function decode(received: IncomingMessage, encoding: string): Readable {
  const decoder = decoders[encoding.toLowerCase()]?.();
  return decoder ? received.pipe(decoder) : received;
}
