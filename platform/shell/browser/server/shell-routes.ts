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

/** What a browser tells another site of the page that leads there. */
function originOnly(referrer: string): string {
  return `${new URL(referrer).origin}/`;
}

type Route = (exchange: Exchange, session: PageSession) => void | Promise<void>;

const plain = { 'Content-Type': 'text/plain; charset=utf-8' };
const javascript = { 'Content-Type': 'text/javascript; charset=utf-8', 'Cache-Control': 'no-cache' };

/** What every host hands out to its own pages besides what is theirs. */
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

  /** The browser keeps it, and what it made of it, as long as the script stays the same. */
  #sendInjected({ request, response, url, view }: Exchange): void {
    const settings = { userAgent: view?.userAgent() ?? '', proxyPrefix: this.#keys.proxyPrefix(url.hostname) };
    const script = this.#scripts.first(settings, view?.options.bridge);
    const tag = `"${this.#keys.digest(script)}"`;
    if (request.headers['if-none-match'] === tag) answer(response, 304, { ...javascript, ETag: tag });
    else answer(response, 200, { ...javascript, ETag: tag }, script);
  }

  /** A page leads its frame to another host, where it needs a ticket. Other addresses leave the frame where it is. */
  #go({ request, response, url, view, kind, referrer }: Exchange, session: PageSession): void {
    const from = this.#addressMap.toReal(url.hostname, '/');
    const navigation = { view: view?.id, own: kind === 'document', from, referrer: referrer && originOnly(referrer) };
    const next = this.#frameAddresses.forNavigation(url.searchParams.get('to') ?? '', session.partition, navigation);
    if (next) answer(response, request.method === 'POST' ? 307 : 302, { Location: next });
    else answer(response, 204);
  }

  /** `document.cookie` of a page from outside: it reads with GET and writes with POST. */
  async #serveCookies({ request, response, url }: Exchange, session: PageSession): Promise<void> {
    const page = this.#pageOf(url);
    if (!proxiedOrigin(url.hostname)) return answer(response, 404);
    if (request.method === 'POST') session.cookies.take(await text(request), page, 'page');
    return answer(response, 200, plain, session.cookies.visibleTo(page));
  }

  /** Without a handler a page may what its browser lets it. */
  async #askPermission({ response, url }: Exchange, { hooks }: PageSession): Promise<void> {
    const name = url.searchParams.get('name') ?? '';
    const page = this.#pageOf(url);
    const granted =
      (hooks.permissionCheck?.(name, page) ?? true) && ((await hooks.permissionRequest?.(name, page)) ?? true);
    answer(response, 200, plain, granted ? 'granted' : 'denied');
  }

  /** Whoever answers for the screen picks what the page may see of it. */
  async #askDisplayMedia({ response, url, view }: Exchange, { hooks }: PageSession): Promise<void> {
    const [audio, video] = [url.searchParams.has('audio'), url.searchParams.has('video')];
    const wish = { pageId: view?.id ?? 0, url: this.#pageOf(url), audio, video };
    const source = await hooks.displayMedia?.(wish).catch((error) => {
      this.#log.warn('A page can’t see the screen:', error);
      return undefined;
    });
    answer(response, 200, plain, source ?? 'denied');
  }

  /** The page that asks, by the path that it names. Whatever else it names, it is a page of its own host. */
  #pageOf(url: URL): string {
    const { pathname } = new URL(url.searchParams.get('at') ?? '/', url.origin);
    return this.#addressMap.toReal(url.hostname, pathname);
  }
}
