/*
 * Reads and changes the query of addresses, and joins paths. Relative addresses are resolved
 * against the running page's domain just for parsing, and the changing functions cut that base off
 * again.
 */
import { isAbsoluteUrl } from '#common';
import { localDomain } from './origins.ts';

export { isAbsoluteUrl };

export type QueryValue = string | number | boolean | null | undefined;

export function addUrlSearchParam(address: string, key: string, value: string): string {
  return withQuery(address, (query) => query.set(key, value));
}

/** Adds query parameters to an address. Undefined values are skipped. */
export function addUrlSearchParams(address: string, values: Readonly<Record<string, QueryValue>>): string {
  return withQuery(address, (query) => {
    for (const [key, value] of Object.entries(values)) {
      // Null is skipped like undefined, while false, 0 and an empty string are written.
      if (value !== undefined && value !== null) query.set(key, String(value));
    }
  });
}

export function removeUrlSearchParam(address: string, key: string): string {
  return withQuery(address, (query) => query.delete(key));
}

export function getQueryParam(address: string, key: string): string | undefined {
  return new URL(address, localDomain()).searchParams.get(key) ?? undefined;
}

/**
 * An empty path returns the base as it is, without a slash added.
 */
export function joinPath(base: string, path: string): string {
  if (!path) return base;
  if (base.endsWith('/') && path.startsWith('/')) return base + path.slice(1);
  return base.endsWith('/') || path.startsWith('/') ? base + path : `${base}/${path}`;
}

/** Changes the query of an address. A relative address stays relative. */
function withQuery(address: string, change: (query: URLSearchParams) => void): string {
  const url = new URL(address, localDomain());
  change(url.searchParams);
  // An address that starts with two slashes names its own host, which would be lost if only the
  // path were returned.
  const whole = address.startsWith('//') || isAbsoluteUrl(address);
  return whole ? url.href : url.pathname + url.search + url.hash;
}
