import type { OwnPages } from './own-pages.ts';

type Headers = Record<string, string>;

/** The `Origin` of pages that are files, by which the cloud recognises the suite's pages. */
const originOfFiles = 'null';

/**
 * The cloud accepts requests only from its own pages and from files, which it expects the suite's pages to be. So
 * requests of the suite's own pages to the cloud, and no others, are sent with the origin of a file, and the response
 * is changed to allow the page's real one. The same applies to preflight requests.
 */
export class CloudRequests {
  readonly #pages: Pick<OwnPages, 'isOwnOrigin'>;
  readonly #isCloud: (url: string) => boolean;
  /** The real origin of each pending request, by Electron's request id. */
  readonly #origins = new Map<number, string>();

  constructor(pages: Pick<OwnPages, 'isOwnOrigin'>, isCloud: (url: string) => boolean) {
    this.#pages = pages;
    this.#isCloud = isCloud;
  }

  leave(id: number, url: string, headers: Headers): Headers {
    // A redirect keeps the request's id, and may lead out of the cloud.
    this.#origins.delete(id);
    const [name, origin] = Object.entries(headers).find(([key]) => key.toLowerCase() === 'origin') ?? [];
    if (!name || !this.#pages.isOwnOrigin(origin) || !this.#isCloud(url)) return headers;
    this.#origins.set(id, origin!);
    return { ...headers, [name]: originOfFiles };
  }

  /** Returns the changed headers of a response; undefined if they stay the same. */
  arrive(id: number, headers: Record<string, string[]> = {}): Record<string, string[]> | undefined {
    const origin = this.#origins.get(id);
    if (origin === undefined) return undefined;
    const isAllowed = (name: string, values: readonly string[]) =>
      name.toLowerCase() === 'access-control-allow-origin' && values.includes(originOfFiles);
    return Object.fromEntries(
      Object.entries(headers).map(([name, values]) => [name, isAllowed(name, values) ? [origin] : values]),
    );
  }

  ended(id: number): void {
    this.#origins.delete(id);
  }
}
