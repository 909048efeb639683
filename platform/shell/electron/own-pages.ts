import { createReadStream } from 'node:fs';
import { stat } from 'node:fs/promises';
import { resolve } from 'node:path';
import { Readable } from 'node:stream';
import { pathToFileURL } from 'node:url';
import { type Protocol, protocol } from 'electron';
import { fileBelow, fileTypeOf, readRange } from '#common/node';
import { appOfPage, type RequestDecision } from '#platform/shell';

const scheme = 'tessaro-suite';

/** Headers that allow each app shared memory. Pictures from other sites still load. */
const isolation = {
  'Origin-Agent-Cluster': '?1',
  'Cross-Origin-Opener-Policy': 'same-origin',
  'Cross-Origin-Embedder-Policy': 'credentialless',
  'Cross-Origin-Resource-Policy': 'same-origin',
  'X-Content-Type-Options': 'nosniff',
};

/** Decides on a request of one of the suite's own pages, by real addresses. */
export type Decide = (host: string, requested: string) => RequestDecision | Promise<RequestDecision>;

/**
 * Serves the suite's own pages, which are files. Pages loaded as files have no origin, so they could neither exchange
 * messages with their frames nor be isolated. So windows load them with a custom scheme, each app from a host of its
 * own. The main process only sees the files' addresses.
 */
export class OwnPages {
  readonly #folder: string;
  readonly #root: string;

  /** Must be called before the application is ready. */
  constructor(folder: string) {
    this.#folder = resolve(folder);
    this.#root = pathToFileURL(this.#folder).href;
    const privileges = { standard: true, secure: true, supportFetchAPI: true, stream: true, codeCache: true };
    protocol.registerSchemesAsPrivileged([{ scheme, privileges }]);
  }

  isOwnOrigin(origin: string | undefined): boolean {
    return origin?.startsWith(`${scheme}://`) ?? false;
  }

  /** Returns the address with which a window loads a file of the suite. Other addresses are returned unchanged. */
  toShown(url: string): string {
    if (!url.startsWith(`${this.#root}/`)) return url;
    const path = url.slice(this.#root.length);
    return `${scheme}://${appOfPage(path)}${path}`;
  }

  toReal(url: string): string {
    return this.isOwnOrigin(url) ? this.#root + url.slice(url.indexOf('/', scheme.length + 3)) : url;
  }

  /** Serves the files to the pages of a cookie store. */
  serve(pages: Protocol, decide: Decide): void {
    pages.handle(scheme, async (request) => {
      const { host } = new URL(request.url);
      const address = this.toReal(request.url);
      const decision = await decide(host, address);
      if (decision && 'cancel' in decision) return new Response(null, { status: 403, headers: isolation });
      const file = this.#fileOf(decision?.redirect ?? address);
      const facts = file === undefined ? undefined : await stat(file).catch(() => undefined);
      if (!file || !facts?.isFile()) return new Response(null, { status: 404, headers: isolation });
      return answer(request, file, facts.size);
    });
  }

  #fileOf(address: string): string | undefined {
    const { href, pathname } = new URL(address);
    return href.startsWith(`${this.#root}/`)
      ? fileBelow(this.#folder, pathname.slice(new URL(this.#root).pathname.length))
      : undefined;
  }
}

function answer({ headers: asked, method }: Request, file: string, size: number): Response {
  const headers = new Headers({ ...isolation, 'Content-Type': fileTypeOf(file), 'Accept-Ranges': 'bytes' });
  const range = readRange(asked.get('range') ?? undefined, size);
  const { start, end } = range ?? { start: 0, end: size - 1 };
  headers.set('Content-Length', `${end - start + 1}`);
  if (range) headers.set('Content-Range', `bytes ${start}-${end}/${size}`);
  const body = method === 'HEAD' || size === 0 ? null : Readable.toWeb(createReadStream(file, { start, end }));
  return new Response(body as ReadableStream | null, { status: range ? 206 : 200, headers });
}
