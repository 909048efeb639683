import type { DeskSession } from '../sessions/session.ts';
import { sendFile } from './files.ts';
import type { FirstScripts } from './first-script.ts';
import type { Keys } from './keys.ts';
import type { Locations } from './locations.ts';
import { answer, isolation, type Visit } from './visit.ts';

/** The suite's own pages: files, each from its app's host. To the main process their addresses are those of the files. */
export class SuitePages {
  readonly #keys: Keys;
  readonly #locations: Locations;
  readonly #scripts: FirstScripts;

  constructor(keys: Keys, locations: Locations, scripts: FirstScripts) {
    this.#keys = keys;
    this.#locations = locations;
    this.#scripts = scripts;
  }

  async serve({ request, response, url, view, kind }: Visit, { hooks }: DeskSession): Promise<void> {
    const address = this.#locations.toReal(url.hostname, `${url.pathname}${url.search}`);
    const method = request.method ?? 'GET';
    const decision = await hooks.request?.({ url: address, method, topUrl: view?.url() ?? '', pageId: view?.id, kind });
    if (decision && 'cancel' in decision) return answer(response, 403);
    const file = this.#locations.fileOf(decision ? new URL(decision.redirect, address).href : address);
    const settings = { userAgent: view?.userAgent() ?? '', passage: this.#keys.passage(url.hostname) };
    const firstTag = view && `<script src="${this.#scripts.addressOf(settings, view.options.bridge)}"></script>`;
    if (file && (await sendFile(file, request, response, isolation, firstTag))) return;
    if (kind === 'document') view?.failLoad(address, -6, 'ERR_FILE_NOT_FOUND');
    answer(response, 404);
  }
}
