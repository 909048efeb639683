import { text } from 'node:stream/consumers';
import { proxiedOrigin, shellPath } from '#platform/shell/wire';
import type { Log } from '../log.ts';
import { wrapWorker } from '../proxy/service-worker.ts';
import type { PageSession } from '../sessions/session.ts';
import type { AccessKeys } from './access-keys.ts';
import type { AddressMap } from './address-map.ts';
import { answer, type Exchange } from './exchange.ts';
import type { FrameAddresses } from './frame-addresses.ts';
import type { InjectedScripts } from './injected-script.ts';

/** Returns the referrer that a browser sends to another site. */
function originOnly(referrer: string): string {
  return `${new URL(referrer).origin}/`;
}

type Route = (exchange: Exchange, session: PageSession) => void | Promise<void>;

const plain = { 'Content-Type': 'text/plain; charset=utf-8' };
const javascript = { 'Content-Type': 'text/javascript; charset=utf-8', 'Cache-Control': 'no-cache' };

/** Serves what every host offers to its own pages below `shellPath`. */
export class ShellRoutes {
  readonly #keys: AccessKeys;
  readonly #addressMap: AddressMap;
  readonly #frameAddresses: FrameAddresses;
  readonly #scripts: InjectedScripts;
  readonly #log: Log;
  readonly #routes: Readonly<Record<string, Route>> = {
    'injected.js': (exchange) => this.#sendInjected(exchange),
    'worker.js': ({ response }) => answer(response, 200, javascript, this.#scripts.worker()),
    go: (exchange, session) => this.#go(exchange, session),
    cookie: (exchange, session) => this.#serveCookies(exchange, session),
    'proxy-prefix': ({ response, url }) => answer(response, 200, plain, this.#keys.proxyPrefix(url.hostname)),
    permission: (exchange, session) => this.#askPermission(exchange, session),
    'display-media-chooser': ({ response }, { hooks }) =>
      answer(response, 200, plain, hooks.displayMedia ? 'application' : 'person'),
    'display-media': (exchange, session) => this.#askDisplayMedia(exchange, session),
  };

  constructor(
    keys: AccessKeys,
    addressMap: AddressMap,
    frameAddresses: FrameAddresses,
    scripts: InjectedScripts,
    log: Log,
  ) {
    this.#keys = keys;
    this.#addressMap = addressMap;
    this.#frameAddresses = frameAddresses;
    this.#scripts = scripts;
    this.#log = log;
  }

  async serve(exchange: Exchange, session: PageSession): Promise<void> {
    const { request, response, url } = exchange;
    if (request.headers['service-worker'] === 'script') return wrapWorker(response, url);
    const route = this.#routes[url.pathname.slice(shellPath.length)];
    if (route) await route(exchange, session);
    else answer(response, 404);
  }

  /** Sends the injected script. The browser caches it, compiled too, until it changes. */
  #sendInjected({ request, response, url, view }: Exchange): void {
    const settings = { userAgent: view?.userAgent() ?? '', proxyPrefix: this.#keys.proxyPrefix(url.hostname) };
    const script = this.#scripts.first(settings, view?.options.bridge);
    const tag = `"${this.#keys.digest(script)}"`;
    if (request.headers['if-none-match'] === tag) answer(response, 304, { ...javascript, ETag: tag });
    else answer(response, 200, { ...javascript, ETag: tag }, script);
  }

  /** Handles a navigation to another host, which needs a ticket. For other addresses the frame stays where it is. */
  #go({ request, response, url, view, kind, referrer }: Exchange, session: PageSession): void {
    const from = this.#addressMap.toReal(url.hostname, '/');
    const navigation = { view: view?.id, own: kind === 'document', from, referrer: referrer && originOnly(referrer) };
    const next = this.#frameAddresses.forNavigation(url.searchParams.get('to') ?? '', session.partition, navigation);
    if (next) answer(response, request.method === 'POST' ? 307 : 302, { Location: next });
    else answer(response, 204);
  }

  /** Serves `document.cookie` of a page from outside: GET reads, POST writes. */
  async #serveCookies({ request, response, url }: Exchange, session: PageSession): Promise<void> {
    const page = this.#pageOf(url);
    if (!proxiedOrigin(url.hostname)) return answer(response, 404);
    if (request.method === 'POST') session.cookies.take(await text(request), page, 'page');
    return answer(response, 200, plain, session.cookies.visibleTo(page));
  }

  /** Asks the permission handler. Without one, everything is left to the browser. */
  async #askPermission({ response, url }: Exchange, { hooks }: PageSession): Promise<void> {
    const name = url.searchParams.get('name') ?? '';
    const page = this.#pageOf(url);
    const granted =
      (hooks.permissionCheck?.(name, page) ?? true) && ((await hooks.permissionRequest?.(name, page)) ?? true);
    answer(response, 200, plain, granted ? 'granted' : 'denied');
  }

  /** Asks the handler which part of the screen the page may capture. */
  async #askDisplayMedia({ response, url, view }: Exchange, { hooks }: PageSession): Promise<void> {
    const [audio, video] = [url.searchParams.has('audio'), url.searchParams.has('video')];
    const wish = { pageId: view?.id ?? 0, url: this.#pageOf(url), audio, video };
    const source = await hooks.displayMedia?.(wish).catch((error) => {
      this.#log.warn('A page can’t see the screen:', error);
      return undefined;
    });
    answer(response, 200, plain, source ?? 'denied');
  }

  /**
   * Returns the real address of the requesting page. Only the path comes from the page itself, so it is always a page
   * of its own host.
   */
  #pageOf(url: URL): string {
    const { pathname } = new URL(url.searchParams.get('at') ?? '/', url.origin);
    return this.#addressMap.toReal(url.hostname, pathname);
  }
}
