import type { IncomingMessage, ServerResponse } from 'node:http';
import { domain, outsideOf, takeTicket } from '#platform/shell/wire';
import type { DeskView } from '../desk/view.ts';
import { mayConnect, mayEnter, type Visitor } from './guard.ts';
import type { Entry, Keys } from './keys.ts';
import type { Locations } from './locations.ts';
import type { Visit } from './visit.ts';
import { Visits } from './visits.ts';

const cookieName = '__Host-tessaro';

/** Set by a view's own document as it leaves for another one, because a request doesn't tell a window from a frame. */
const leavingCookie = 'tessaro-leaving';

/** Lets in whom the keys admit, and finds out which view asks for what. */
export class Reception {
  readonly #keys: Keys;
  readonly #locations: Locations;
  readonly #views: ReadonlyMap<number, DeskView>;
  readonly #visits = new Visits();
  /** The port that the suite's names must be asked at. */
  port = 0;

  constructor(keys: Keys, locations: Locations, views: ReadonlyMap<number, DeskView>) {
    this.#keys = keys;
    this.#locations = locations;
    this.#views = views;
  }

  /** Nothing for a stranger. Whoever comes with a ticket or the run's secret gets the host's cookie for what follows. */
  receive(request: IncomingMessage, response: ServerResponse): Visit | undefined {
    const { address, ticket } = takeTicket(request.url ?? '/');
    const url = this.#addressOf(request, address);
    if (!url) return undefined;
    // A page that its own worker has kept never asks for itself: its first script brings the ticket in the referrer.
    const told = takeTicket(request.headers.referer ?? '');
    const entry = this.#keys.redeemTicket(ticket ?? told.ticket, url.hostname);
    const hasSecret = url.hostname === domain && this.#keys.isSecret(url.searchParams.get('key'));
    const visitor = this.#visitorOf(request, url, entry !== undefined || hasSecret);
    const passage = this.#keys.readPassage(url.pathname);
    const passes = passage !== undefined && visitor.mode !== 'navigate' && visitor.site !== 'cross-site';
    if (!passes && !mayEnter(visitor)) return undefined;
    if (entry || hasSecret) response.appendHeader('Set-Cookie', this.#cookieFor(url.hostname));
    return { request, response, url, passage, ...this.#identify(request, response, url, entry, told.address) };
  }

  /** The address of a socket that a page of the very host opens. */
  connect(request: IncomingMessage): URL | undefined {
    const url = this.#addressOf(request, request.url ?? '/');
    return url && mayConnect(this.#visitorOf(request, url, false)) ? url : undefined;
  }

  /** A socket to the outside shows a passage instead of a cookie, and comes from the host that the passage is for. */
  connectOutside(request: IncomingMessage): Pick<Visit, 'url' | 'passage' | 'view'> | undefined {
    const url = this.#addressOf(request, request.url ?? '/');
    const passage = url && this.#keys.readPassage(url.pathname);
    const host = `${passage?.host}:${this.port}`;
    if (!passage || request.headers.origin !== `http://${host}`) return undefined;
    return { url, passage, view: this.#views.get(this.#visits.whoAsks('', host) ?? 0) };
  }

  #identify(
    request: IncomingMessage,
    response: ServerResponse,
    url: URL,
    entry: Entry | undefined,
    told: string,
  ): Pick<Visit, 'view' | 'kind' | 'from' | 'referrer'> {
    const asking = URL.canParse(told) ? new URL(told) : undefined;
    const isOutside = asking !== undefined && outsideOf(asking.hostname) !== undefined;
    const referrer = entry ? entry.referrer : isOutside ? this.#locations.nameReal(told) : undefined;
    const view = this.#views.get((entry ? entry.view : this.#visits.whoAsks(told, url.host)) ?? 0);
    const isPage = request.headers['sec-fetch-mode'] === 'navigate';
    const shown = isPage ? url : entry && asking;
    if (view && shown) this.#visits.note(shown, view.id);
    if (!isPage) return { view, kind: 'other', from: undefined, referrer };
    const leaving = request.headers.cookie?.includes(`${leavingCookie}=1`) ?? false;
    if (leaving) response.appendHeader('Set-Cookie', `${leavingCookie}=; Path=/; Max-Age=0`);
    const kind = (entry ? entry.own : leaving) ? 'document' : 'frame';
    return { view, kind, from: entry ? entry.from : this.#locations.toReal(url.hostname, '/'), referrer };
  }

  /** A name that merely leads to this machine, as an attacker's may, is not one of the suite's. */
  #addressOf(request: IncomingMessage, path: string): URL | undefined {
    const [, host = '', port] = /^([a-z0-9._-]+):(\d+)$/.exec(request.headers.host ?? '') ?? [];
    const isOwn = (host === domain || host.endsWith(`.${domain}`)) && Number(port) === this.port;
    const address = `http://${host}:${port}${path}`;
    return isOwn && path.startsWith('/') && URL.canParse(address) ? new URL(address) : undefined;
  }

  #visitorOf({ headers }: IncomingMessage, url: URL, ticket: boolean): Visitor {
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
