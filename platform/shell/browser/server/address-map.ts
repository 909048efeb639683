import { createHash } from 'node:crypto';
import { resolve, sep } from 'node:path';
import { fileURLToPath, pathToFileURL } from 'node:url';
import { fileBelow } from '#common/node';
import { appOfPage } from '#platform/shell';
import { domain, proxiedOrigin, proxyHost } from '#platform/shell/wire';

/** Where a real address is reached on the suite's own server. */
export interface ServerAddress {
  host: string;
  /** Path, query and hash. */
  path: string;
}

/**
 * Between real addresses and those of the server. The suite's pages are files below a few folders; which app a file
 * belongs to, and so which host hands it out, shows in its path.
 */
export class AddressMap {
  readonly #roots: readonly string[];

  constructor(roots: readonly string[]) {
    this.#roots = roots.map((root) => resolve(root));
  }

  /** Nothing when no host may hand the address out. */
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

  /** The real address of what a host shows under a path, with the query and hash that follow it. */
  toReal(hostname: string, path: string): string {
    const outside = proxiedOrigin(hostname);
    if (outside) return `${outside.origin}${path}`;
    const index = Number(/^\/\.root-(\d+)\//.exec(path)?.[1] ?? 0);
    const root = pathToFileURL(this.#roots[index] ?? sep).href;
    return `${root}${path.slice(prefix(index).length)}`;
  }

  /** An address that a page names. Its own links lead to the server's names; others are real already. */
  nameReal(address: string): string {
    if (!URL.canParse(address)) return address;
    const { hostname, pathname, search, hash } = new URL(address);
    return hostname.endsWith(`.${domain}`) ? this.toReal(hostname, `${pathname}${search}${hash}`) : address;
  }

  /** The file that a real address names, while it lies in one of the folders. */
  fileOf(address: string): string | undefined {
    const { protocol, pathname } = new URL(address);
    if (protocol !== 'file:') return undefined;
    const root = this.#roots.find((folder) => pathname.startsWith(`${pathToFileURL(folder).pathname}/`));
    return root && fileBelow(root, pathname.slice(pathToFileURL(root).pathname.length));
  }
}

/** Names a cookie store in a host name; the hash keeps apart what the letters don't. */
export function storeName(partition: string | undefined): string {
  if (partition === undefined) return '';
  const letters = partition.toLowerCase().replace(/[^a-z0-9]+/g, '');
  return `${letters.slice(0, 20)}${createHash('sha256').update(partition).digest('hex').slice(0, 8)}`;
}

function prefix(root: number): string {
  return root === 0 ? '' : `/.root-${root}`;
}
