import type { DeskSession } from '../sessions/session.ts';
import { sendFile } from './files.ts';
import { firstTag } from './first-script.ts';
import type { Locations } from './locations.ts';
import { answer, isolation, type Visit } from './visit.ts';

/** The suite's own pages: files, each from its app's host. To the main process their addresses are those of the files. */
export class SuitePages {
  readonly #locations: Locations;

  constructor(locations: Locations) {
    this.#locations = locations;
  }

  async serve({ request, response, url, view, kind }: Visit, { hooks }: DeskSession): Promise<void> {
    const address = this.#locations.toReal(url.hostname, `${url.pathname}${url.search}`);
    const method = request.method ?? 'GET';
    const decision = await hooks.request?.({ url: address, method, topUrl: view?.url() ?? '', pageId: view?.id, kind });
    if (decision && 'cancel' in decision) return answer(response, 403);
    const file = this.#locations.fileOf(decision ? new URL(decision.redirect, address).href : address);
    if (file && (await sendFile(file, request, response, isolation, firstTag()))) return;
    if (kind === 'document') view?.failLoad(address, -6, 'ERR_FILE_NOT_FOUND');
    answer(response, 404);
  }
}
