import { createHash } from 'node:crypto';
import { resolve, sep } from 'node:path';
import { fileURLToPath, pathToFileURL } from 'node:url';
import { fileBelow } from '#common/node';
import { appOfPage } from '#platform/shell';
import { domain, proxiedOrigin, proxyHost } from '#platform/shell/wire';

/** The local address of a real one, on the suite's own server. */
export interface ServerAddress {
  host: string;
  /** Path, query and hash. */
  path: string;
}

/**
 * Translates between real addresses and those of the suite's server. The suite's pages are files in a few folders.
 * Their path tells which app they belong to, and so which host serves them.
 */
export class AddressMap {
  readonly #roots: readonly string[];

  constructor(roots: readonly string[]) {
    this.#roots = roots.map((root) => resolve(root));
  }

  /** Returns the server's address for a real one; undefined if no host may serve it. */
  toServer(address: string, partition: string | undefined): ServerAddress | undefined {
    if (!URL.canParse(address)) return undefined;
    const url = new URL(address);
    const rest = `${url.search}${url.hash}`;
    if (url.protocol !== 'file:') {
      const host = proxyHost(url, storeName(partition));
      return host === undefined ? undefined : { host, path: `${url.pathname}${rest}` };
    }
    const file = fileURLToPath(url);
    const index = this.#roots.findIndex((root) => file.startsWith(root + sep));
    if (index < 0) return undefined;
    const path = url.pathname.slice(pathToFileURL(this.#roots[index]!).pathname.length);
    return { host: `${appOfPage(path)}.${domain}`, path: `${prefix(index)}${path}${rest}` };
  }

  /** Returns the real address for a host and path of the server. The path may have a query and a hash. */
  toReal(hostname: string, path: string): string {
    const outside = proxiedOrigin(hostname);
    if (outside) return `${outside.origin}${path}`;
    const index = Number(/^\/\.root-(\d+)\//.exec(path)?.[1] ?? 0);
    const root = pathToFileURL(this.#roots[index] ?? sep).href;
    return `${root}${path.slice(prefix(index).length)}`;
  }

  /**
   * Returns the real address for one that a page uses: either a local one, as in its own links, or already a real one.
   */
  nameReal(address: string): string {
    if (!URL.canParse(address)) return address;
    const { hostname, pathname, search, hash } = new URL(address);
    return hostname.endsWith(`.${domain}`) ? this.toReal(hostname, `${pathname}${search}${hash}`) : address;
  }

  /** Returns the path of the file at a real address, if it lies in one of the folders. */
  fileOf(address: string): string | undefined {
    const { protocol, pathname } = new URL(address);
    if (protocol !== 'file:') return undefined;
    const root = this.#roots.find((folder) => pathname.startsWith(`${pathToFileURL(folder).pathname}/`));
    return root && fileBelow(root, pathname.slice(pathToFileURL(root).pathname.length));
  }
}

/** Returns a cookie store's name for use in a host name. The hash distinguishes names that have the same letters. */
export function storeName(partition: string | undefined): string {
  if (partition === undefined) return '';
  const letters = partition.toLowerCase().replace(/[^a-z0-9]+/g, '');
  return `${letters.slice(0, 20)}${createHash('sha256').update(partition).digest('hex').slice(0, 8)}`;
}

function prefix(root: number): string {
  return root === 0 ? '' : `/.root-${root}`;
}
