import { randomBytes } from 'node:crypto';
import type { IncomingHttpHeaders, IncomingMessage, OutgoingHttpHeaders } from 'node:http';
import { pipeline, type Transform } from 'node:stream';
import { createBrotliDecompress, createGunzip, createInflate } from 'node:zlib';
import { domain, shellPath } from '#platform/shell/wire';
import type { AddressMap } from '../server/address-map.ts';
import { answer, type Exchange, isolation } from '../server/exchange.ts';
import type { FrameAddresses } from '../server/frame-addresses.ts';
import { injectedScriptTag } from '../server/injected-script.ts';
import type { PageSession } from '../sessions/session.ts';
import { type PolicyHosts, translatePolicy } from './content-security-policy.ts';
import { describeFailure } from './failures.ts';
import { framingRule } from './framing.ts';
import { responseHeaders } from './headers.ts';
import { injectIntoPage } from './inject-into-page.ts';
import { sendUpstream } from './upstream-request.ts';

const decoders: Record<string, () => Transform> = {
  gzip: createGunzip,
  'x-gzip': createGunzip,
  deflate: createInflate,
  br: createBrotliDecompress,
};

/** Serves pages from outside. The shell's script is put at their start, and their redirects are handled here. */
export class ProxiedDocuments {
  readonly #addressMap: AddressMap;
  readonly #frameAddresses: FrameAddresses;
  readonly #timeout: number;

  constructor(addressMap: AddressMap, frameAddresses: FrameAddresses, timeout: number) {
    this.#addressMap = addressMap;
    this.#frameAddresses = frameAddresses;
    this.#timeout = timeout;
  }

  async serve(exchange: Exchange, session: PageSession): Promise<void> {
    const { request, response, url, view, kind, from } = exchange;
    const isLoad = kind === 'document' && from === undefined;
    const referrer = exchange.referrer ?? (isLoad ? view?.loadOptions.referrer : undefined);
    const address = this.#addressMap.toReal(url.hostname, `${url.pathname}${url.search}`);
    const timeout = this.#timeout;
    const upstream = { address, request, view, session, kind, from, referrer, cookies: true, timeout };
    const outcome = await sendUpstream(upstream);
    if ('answer' in outcome) return this.#show(exchange, outcome.answer, referrer, session.partition);
    const own = kind === 'document';
    const followed = !own || !view || view.mayFollow(outcome.location);
    const navigation = { view: view?.id, own, from, referrer };
    const next = followed
      ? this.#frameAddresses.forNavigation(outcome.location, session.partition, navigation)
      : undefined;
    if (next) return answer(response, outcome.status, { Location: next });
    // The frame keeps its present document.
    if (own) view?.failLoad(outcome.location, -3, 'ERR_ABORTED');
    answer(response, 204);
  }

  #show(
    exchange: Exchange,
    received: IncomingMessage,
    referrer: string | undefined,
    partition: string | undefined,
  ): void {
    const { response, url, view, kind } = exchange;
    const { statusCode = 502, statusMessage, headers } = received;
    const framing = this.#framingPolicy(exchange, headers, partition);
    const given: OutgoingHttpHeaders = {
      ...responseHeaders(headers),
      ...isolation,
      'Cache-Control': 'no-store',
      ...(framing && { 'Content-Security-Policy': framing }),
    };
    const isPage = /^text\/html\b/i.test(headers['content-type'] ?? '');
    if (!isPage) {
      response.writeHead(statusCode, statusMessage, given);
      pipeline(received, response, () => {});
      return;
    }
    const nonce = randomBytes(16).toString('base64');
    const hosts: PolicyHosts = {
      real: new URL(this.#addressMap.toReal(url.hostname, '/')).origin,
      own: url.origin,
      all: `*.${domain}:${url.port}`,
      path: shellPath,
      nonce,
    };
    const policy = headers['content-security-policy'];
    const { 'content-length': _length, 'content-encoding': encoding, ...kept } = given;
    response.writeHead(statusCode, statusMessage, {
      ...kept,
      ...(policy && {
        'Content-Security-Policy': [translatePolicy(String(policy), hosts), framing].filter(Boolean).join(', '),
      }),
    });
    const begin = injectIntoPage(injectedScriptTag(nonce, referrer), (own) => translatePolicy(own, hosts));
    const decoder = decoders[String(encoding ?? '').toLowerCase()]?.();
    pipeline([received, ...(decoder ? [decoder] : []), begin, response], (error) => {
      // No "load-failed" event if the browser went on to another page, or the server broke off the response.
      if (!error || error.code === 'ERR_STREAM_PREMATURE_CLOSE' || kind !== 'document') return;
      view?.failLoad(this.#addressMap.toReal(url.hostname, url.pathname), ...describeFailure(error));
    });
  }

  /**
   * Returns the policy on who may frame the page, which the browser enforces: the screen, in which every page is
   * framed, and of the pages that may be framing this one those that its server allows.
   */
  #framingPolicy(
    { url, view, from }: Exchange,
    headers: IncomingHttpHeaders,
    partition: string | undefined,
  ): string | undefined {
    const page = this.#addressMap.toReal(url.hostname, '/');
    const mayFrame = framingRule(headers, page);
    if (!mayFrame) return undefined;
    const allowed = [page, from, view?.url()].flatMap((framing) => {
      const isAllowed = framing !== undefined && URL.canParse(framing) && mayFrame(framing);
      return (isAllowed && this.#addressMap.toServer(framing, partition)?.host) || [];
    });
    const origins = [domain, ...new Set(allowed)].map((host) => `http://${host}:${url.port}`);
    return `frame-ancestors ${origins.join(' ')}`;
  }
}
