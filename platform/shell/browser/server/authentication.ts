import type { IncomingMessage, ServerResponse } from 'node:http';
import { domain, proxiedOrigin, takeTicket } from '#platform/shell/wire';
import type { VirtualView } from '../desktop/view.ts';
import type { AccessKeys, Navigation, ProxyPath } from './access-keys.ts';
import { mayConnect, mayRequest, type RequestFacts } from './access-rules.ts';
import type { AddressMap } from './address-map.ts';
import { DocumentViews } from './document-views.ts';
import type { Exchange } from './exchange.ts';

const cookieName = '__Host-tessaro';

/** Set by a view's own document as it leaves for another one, because a request doesn't tell a window from a frame. */
const leavingCookie = 'tessaro-leaving';

/** Lets in whom the keys admit, and finds out which view asks for what. */
export class Authentication {
  readonly #keys: AccessKeys;
  readonly #addressMap: AddressMap;
  readonly #views: ReadonlyMap<number, VirtualView>;
  readonly #documentViews = new DocumentViews();
  /** The port that the suite's names must be asked at. */
  port = 0;

  constructor(keys: AccessKeys, addressMap: AddressMap, views: ReadonlyMap<number, VirtualView>) {
    this.#keys = keys;
    this.#addressMap = addressMap;
    this.#views = views;
  }

  /** Nothing for a stranger. Whoever comes with a ticket or the run's secret gets the host's cookie for what follows. */
  authenticate(request: IncomingMessage, response: ServerResponse): Exchange | undefined {
    const { address, ticket } = takeTicket(request.url ?? '/');
    const url = this.#addressOf(request, address);
    if (!url) return undefined;
    // A page that its own worker has kept never asks for itself: its first script brings the ticket in the referrer.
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
      ...this.#identify(request, response, url, navigation, referring.address),
    };
  }

  /** The address of a socket that a page of the very host opens. */
  authenticateSocket(request: IncomingMessage): URL | undefined {
    const url = this.#addressOf(request, request.url ?? '/');
    return url && mayConnect(this.#factsOf(request, url, false)) ? url : undefined;
  }

  /** A socket to the outside shows a signed path instead of a cookie, and comes from the host that the path is for. */
  authenticateProxySocket(request: IncomingMessage): Pick<Exchange, 'url' | 'proxyPath' | 'view'> | undefined {
    const url = this.#addressOf(request, request.url ?? '/');
    const proxyPath = url && this.#proxyPathOf(url);
    const host = `${proxyPath?.host}:${this.port}`;
    if (!proxyPath || request.headers.origin !== `http://${host}`) return undefined;
    return { url, proxyPath, view: this.#views.get(this.#documentViews.viewAsking('', host) ?? 0) };
  }

  /** A page reaches other hosts with the cookies of its own store and no others. */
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

  /** A name that merely leads to this machine, as an attacker's may, is not one of the suite's. */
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
