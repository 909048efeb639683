import { shellPath } from '#platform/shell/wire';
import type { Desk } from '../desk/desk.ts';
import type { DeskSessions } from '../sessions/session.ts';
import { sendFile } from './files.ts';
import type { FirstScripts } from './first-script.ts';
import type { Locations } from './locations.ts';
import { isolation, type Visit } from './visit.ts';
import type { Visits } from './visits.ts';

/** The suite's own pages: files, each from its app's host. To the main process their addresses are those of the files. */
export class SuitePages {
  readonly #desk: Desk;
  readonly #sessions: DeskSessions;
  readonly #locations: Locations;
  readonly #scripts: FirstScripts;
  readonly #visits: Visits;

  constructor(desk: Desk, sessions: DeskSessions, locations: Locations, scripts: FirstScripts, visits: Visits) {
    this.#desk = desk;
    this.#sessions = sessions;
    this.#locations = locations;
    this.#scripts = scripts;
    this.#visits = visits;
  }

  async serve(visit: Visit): Promise<void> {
    const { request, response, url } = visit;
    if (url.pathname.startsWith(shellPath)) return this.#serveScript(visit);
    const id = visit.view ?? this.#visits.whoAsks(request.headers.referer, url.host);
    const view = id === undefined ? undefined : this.#desk.views.get(id);
    const isPage = request.headers['sec-fetch-mode'] === 'navigate' || visit.view !== undefined;
    if (isPage && view) this.#visits.note(url, view.id);

    const address = this.#locations.toReal(url.hostname, `${url.pathname}${url.search}`);
    const decision = await this.#sessions.of(view?.options.partition).hooks.request?.({
      url: address,
      method: request.method ?? 'GET',
      topUrl: view?.url() ?? '',
      pageId: view?.id,
      kind: visit.view === undefined ? (isPage ? 'frame' : 'other') : 'document',
    });
    const cancelled = decision && 'cancel' in decision;
    const file = cancelled ? undefined : this.#locations.fileOf(decision ? decision.redirect : address);
    const script = view && this.#scripts.addressOf({ userAgent: view.userAgent() }, view.options.bridge);
    const firstTag = script && `<script src="${script}"></script>`;
    if (file && (await sendFile(file, request, response, isolation, firstTag))) return;
    if (visit.view !== undefined) view?.failLoad(address, -6, 'ERR_FILE_NOT_FOUND');
    response.writeHead(cancelled ? 403 : 404, isolation).end();
  }

  #serveScript({ response, url }: Visit): void {
    const script = this.#scripts.read(url.pathname);
    if (script === undefined) response.writeHead(404).end();
    else {
      const headers = {
        'Content-Type': 'text/javascript; charset=utf-8',
        'Cache-Control': 'max-age=31536000, immutable',
      };
      response.writeHead(200, { ...isolation, ...headers }).end(script);
    }
  }
}
