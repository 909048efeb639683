import type { OwnPages } from './own-pages.ts';

type Headers = Record<string, string>;

/** The origin of pages that are files: the cloud knows those of the suite by it. */
const originOfFiles = 'null';

/**
 * The cloud answers its own pages and those of the suite, which it takes for files. So what own pages ask of the cloud, and
 * nothing else, bears the origin of a file, and the answer is given back to the page's real one. Questions that the browser
 * asks beforehand go the same way.
 */
export class CloudRequests {
  readonly #pages: Pick<OwnPages, 'isOwnOrigin'>;
  readonly #isCloud: (url: string) => boolean;
  /** The real origin of those that are on their way, by the system's number. */
  readonly #origins = new Map<number, string>();

  constructor(pages: Pick<OwnPages, 'isOwnOrigin'>, isCloud: (url: string) => boolean) {
    this.#pages = pages;
    this.#isCloud = isCloud;
  }

  leave(id: number, url: string, headers: Headers): Headers {
    // A redirect keeps the number, and may lead out of the cloud.
    this.#origins.delete(id);
    const [name, origin] = Object.entries(headers).find(([key]) => key.toLowerCase() === 'origin') ?? [];
    if (!name || !this.#pages.isOwnOrigin(origin) || !this.#isCloud(url)) return headers;
    this.#origins.set(id, origin!);
    return { ...headers, [name]: originOfFiles };
  }

  /** Nothing where the answer stays as it is. */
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
