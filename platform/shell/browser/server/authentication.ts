import type { IncomingMessage, ServerResponse } from 'node:http';
import { domain, proxiedOrigin, takeTicket } from '#platform/shell/wire';
import type { VirtualView } from '../desktop/view.ts';
import type { AccessKeys, Navigation, ProxyPath } from './access-keys.ts';
import { mayConnect, mayRequest, type RequestFacts } from './access-rules.ts';
import type { AddressMap } from './address-map.ts';
import { DocumentViews } from './document-views.ts';
import type { Exchange } from './exchange.ts';

const cookieName = '__Host-tessaro';

/** Set by a view's own document when it navigates, because a request doesn't tell a window's page from a framed one. */
const leavingCookie = 'tessaro-leaving';

/** Checks the keys of requests, and finds out which view each comes from. */
export class Authentication {
  readonly #keys: AccessKeys;
  readonly #addressMap: AddressMap;
  readonly #views: ReadonlyMap<number, VirtualView>;
  readonly #documentViews = new DocumentViews();
  /** The server's port. Requests with another port in `Host` are refused. */
  port = 0;

  constructor(keys: AccessKeys, addressMap: AddressMap, views: ReadonlyMap<number, VirtualView>) {
    this.#keys = keys;
    this.#addressMap = addressMap;
    this.#views = views;
  }

  /**
   * Returns undefined if the request isn't allowed. One with a ticket or the run's secret also gets the host's cookie.
   */
  authenticate(request: IncomingMessage, response: ServerResponse): Exchange | undefined {
    const { address, ticket } = takeTicket(request.url ?? '/');
    const url = this.#addressOf(request, address);
    if (!url) return undefined;
    // A page from its own worker's cache is never requested from the server, so its ticket comes in the referrer of its
    // first script.
    const referring = takeTicket(request.headers.referer ?? '');
    const navigation = this.#keys.redeemTicket(ticket ?? referring.ticket, url.hostname);
    const hasSecret = url.hostname === domain && this.#keys.isSecret(url.searchParams.get('key'));
    const facts = this.#factsOf(request, url, navigation !== undefined || hasSecret);
    const proxyPath = this.#proxyPathOf(url);
    const passes = proxyPath !== undefined && facts.mode !== 'navigate' && facts.site !== 'cross-site';
    if (!passes && !mayRequest(facts)) return undefined;
    if (navigation || hasSecret) response.appendHeader('Set-Cookie', this.#cookieFor(url.hostname));
    return {
      request,
      response,
      url,
      proxyPath,
      hasCookie: facts.known,
      ...this.#identify(request, response, url, navigation, referring.address),
    };
  }

  /** Returns the address of a WebSocket to the page's own host; undefined if it isn't allowed. */
  authenticateSocket(request: IncomingMessage): URL | undefined {
    const url = this.#addressOf(request, request.url ?? '/');
    return url && mayConnect(this.#factsOf(request, url, false)) ? url : undefined;
  }

  /**
   * Checks a WebSocket to an external host. It has a signed path instead of a cookie, and must come from the host in
   * that path.
   */
  authenticateProxySocket(request: IncomingMessage): Pick<Exchange, 'url' | 'proxyPath' | 'view'> | undefined {
    const url = this.#addressOf(request, request.url ?? '/');
    const proxyPath = url && this.#proxyPathOf(url);
    const host = `${proxyPath?.host}:${this.port}`;
    if (!proxyPath || request.headers.origin !== `http://${host}`) return undefined;
    return { url, proxyPath, view: this.#views.get(this.#documentViews.viewAsking('', host) ?? 0) };
  }

  /** Reads the path of a proxied request. Returns undefined if the two hosts belong to different cookie stores. */
  #proxyPathOf({ hostname, pathname }: URL): ProxyPath | undefined {
    const proxyPath = this.#keys.readProxyPath(pathname);
    const staysInStore =
      proxyPath && (proxiedOrigin(proxyPath.host)?.store ?? '') === (proxiedOrigin(hostname)?.store ?? '');
    return staysInStore ? proxyPath : undefined;
  }

  #identify(
    request: IncomingMessage,
    response: ServerResponse,
    url: URL,
    navigation: Navigation | undefined,
    referring: string,
  ): Pick<Exchange, 'view' | 'kind' | 'from' | 'referrer'> {
    const asking = URL.canParse(referring) ? new URL(referring) : undefined;
    const isOutside = asking !== undefined && proxiedOrigin(asking.hostname) !== undefined;
    const referrer = navigation ? navigation.referrer : isOutside ? this.#addressMap.nameReal(referring) : undefined;
    const view = this.#views.get(
      (navigation ? navigation.view : this.#documentViews.viewAsking(referring, url.host)) ?? 0,
    );
    const isPage = request.headers['sec-fetch-mode'] === 'navigate';
    const shown = isPage ? url : navigation && asking;
    if (view && shown) this.#documentViews.note(shown, view.id);
    if (!isPage) return { view, kind: 'other', from: undefined, referrer };
    const leaving = request.headers.cookie?.includes(`${leavingCookie}=1`) ?? false;
    if (leaving) response.appendHeader('Set-Cookie', `${leavingCookie}=; Path=/; Max-Age=0`);
    const kind = (navigation ? navigation.own : leaving) ? 'document' : 'frame';
    return { view, kind, from: navigation ? navigation.from : this.#addressMap.toReal(url.hostname, '/'), referrer };
  }

  /**
   * Returns the requested address; undefined if the host isn't one of the suite's. An attacker's domain may resolve to
   * this machine too.
   */
  #addressOf(request: IncomingMessage, path: string): URL | undefined {
    const [, host = '', port] = /^([a-z0-9._-]+):(\d+)$/.exec(request.headers.host ?? '') ?? [];
    const isOwn = (host === domain || host.endsWith(`.${domain}`)) && Number(port) === this.port;
    const address = `http://${host}:${port}${path}`;
    return isOwn && path.startsWith('/') && URL.canParse(address) ? new URL(address) : undefined;
  }

  #factsOf({ headers }: IncomingMessage, url: URL, ticket: boolean): RequestFacts {
    const cookie = new RegExp(`(?:^|; )${cookieName}=([^;]*)`).exec(headers.cookie ?? '')?.[1];
    return {
      known: this.#keys.isCookie(cookie, url.hostname),
      ticket,
      site: headers['sec-fetch-site'] as string | undefined,
      mode: headers['sec-fetch-mode'] as string | undefined,
      origin: headers.origin,
      ownOrigin: url.origin,
    };
  }

  #cookieFor(hostname: string): string {
    return `${cookieName}=${this.#keys.cookie(hostname)}; Path=/; Secure; HttpOnly; SameSite=Strict`;
  }
}
