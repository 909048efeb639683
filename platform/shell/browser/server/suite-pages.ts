import type { PageSession } from '../sessions/session.ts';
import type { AddressMap } from './address-map.ts';
import { answer, type Exchange, isolation } from './exchange.ts';
import { sendFile } from './files.ts';
import { injectedScriptTag } from './injected-script.ts';

/** Serves the suite's own pages: files, each from its app's host. The main process sees the files' addresses. */
export class SuitePages {
  readonly #addressMap: AddressMap;

  constructor(addressMap: AddressMap) {
    this.#addressMap = addressMap;
  }

  async serve({ request, response, url, view, kind }: Exchange, { hooks }: PageSession): Promise<void> {
    const address = this.#addressMap.toReal(url.hostname, `${url.pathname}${url.search}`);
    const method = request.method ?? 'GET';
    const decision = await hooks.request?.({ url: address, method, topUrl: view?.url() ?? '', pageId: view?.id, kind });
    if (decision && 'cancel' in decision) return answer(response, 403);
    const file = this.#addressMap.fileOf(decision ? new URL(decision.redirect, address).href : address);
    if (file && (await sendFile(file, request, response, isolation, injectedScriptTag()))) return;
    if (kind === 'document') view?.failLoad(address, -6, 'ERR_FILE_NOT_FOUND');
    answer(response, 404);
  }
}
