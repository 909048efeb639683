import { text } from 'node:stream/consumers';
import { outsideOf, shellPath } from '#platform/shell/wire';
import { wrapWorker } from '../outside/worker-start.ts';
import type { DeskSession } from '../sessions/session.ts';
import type { Scripts } from './first-script.ts';
import type { Keys } from './keys.ts';
import type { Locations } from './locations.ts';
import { answer, type Visit } from './visit.ts';
import type { Ways } from './ways.ts';

/** What a browser tells another site of the page that leads there. */
function originOnly(referrer: string): string {
  return `${new URL(referrer).origin}/`;
}

type Route = (visit: Visit, session: DeskSession) => void | Promise<void>;

const plain = { 'Content-Type': 'text/plain; charset=utf-8' };
const javascript = { 'Content-Type': 'text/javascript; charset=utf-8', 'Cache-Control': 'no-cache' };

/** What every host hands out to its own pages besides what is theirs. */
export class ShellPaths {
  readonly #keys: Keys;
  readonly #locations: Locations;
  readonly #ways: Ways;
  readonly #scripts: Scripts;
  readonly #routes: Readonly<Record<string, Route>> = {
    'first.js': (visit) => this.#sendFirst(visit),
    'worker.js': ({ response }) => answer(response, 200, javascript, this.#scripts.worker()),
    go: (visit, session) => this.#go(visit, session),
    cookie: (visit, session) => this.#serveCookies(visit, session),
    passage: ({ response, url }) => answer(response, 200, plain, this.#keys.passage(url.hostname)),
    permission: (visit, session) => this.#askPermission(visit, session),
    'display-media': (visit, session) => this.#askDisplayMedia(visit, session),
  };

  constructor(keys: Keys, locations: Locations, ways: Ways, scripts: Scripts) {
    this.#keys = keys;
    this.#locations = locations;
    this.#ways = ways;
    this.#scripts = scripts;
  }

  async serve(visit: Visit, session: DeskSession): Promise<void> {
    const { request, response, url } = visit;
    if (request.headers['service-worker'] === 'script') return wrapWorker(response, url);
    const route = this.#routes[url.pathname.slice(shellPath.length)];
    if (route) await route(visit, session);
    else answer(response, 404);
  }

  /** The browser keeps it, and what it made of it, as long as the script stays the same. */
  #sendFirst({ request, response, url, view }: Visit): void {
    const settings = { userAgent: view?.userAgent() ?? '', passage: this.#keys.passage(url.hostname) };
    const script = this.#scripts.first(settings, view?.options.bridge);
    const tag = `"${this.#keys.digest(script)}"`;
    if (request.headers['if-none-match'] === tag) answer(response, 304, { ...javascript, ETag: tag });
    else answer(response, 200, { ...javascript, ETag: tag }, script);
  }

  /** A page leads its frame to another host, where it needs a ticket. Other addresses leave the frame where it is. */
  #go({ request, response, url, view, kind, referrer }: Visit, session: DeskSession): void {
    const from = this.#locations.toReal(url.hostname, '/');
    const entry = { view: view?.id, own: kind === 'document', from, referrer: referrer && originOnly(referrer) };
    const next = this.#ways.follow(url.searchParams.get('to') ?? '', session.partition, entry);
    if (next) answer(response, request.method === 'POST' ? 307 : 302, { Location: next });
    else answer(response, 204);
  }

  /** `document.cookie` of a page from outside: it reads with GET and writes with POST. */
  async #serveCookies({ request, response, url }: Visit, session: DeskSession): Promise<void> {
    const page = this.#pageOf(url);
    if (!outsideOf(url.hostname)) return answer(response, 404);
    if (request.method === 'POST') session.cookies.take(await text(request), page, 'page');
    return answer(response, 200, plain, session.cookies.visibleTo(page));
  }

  /** Without a handler a page may what its browser lets it. */
  async #askPermission({ response, url }: Visit, { hooks }: DeskSession): Promise<void> {
    const name = url.searchParams.get('name') ?? '';
    const page = this.#pageOf(url);
    const granted =
      (hooks.permissionCheck?.(name, page) ?? true) && ((await hooks.permissionRequest?.(name, page)) ?? true);
    answer(response, 200, plain, granted ? 'granted' : 'denied');
  }

  /** Whoever answers for the screen picks what the page may see of it; without an answerer the browser asks the person. */
  async #askDisplayMedia({ response, url, view }: Visit, { hooks }: DeskSession): Promise<void> {
    const [audio, video] = [url.searchParams.has('audio'), url.searchParams.has('video')];
    const picked = await hooks.displayMedia?.({ pageId: view?.id ?? 0, url: this.#pageOf(url), audio, video });
    answer(response, 200, plain, hooks.displayMedia && picked === undefined ? 'denied' : 'granted');
  }

  /** The page that asks, by the path that it names on its own host. */
  #pageOf(url: URL): string {
    return this.#locations.toReal(url.hostname, url.searchParams.get('at') ?? '/');
  }
}
