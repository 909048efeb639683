export interface ParsedUrl {
  readonly origin: string;
  readonly pathname: string;
  readonly search: string;
  readonly hash: string;
  getSearchParam(name: string): string | undefined;
  /** Returns the query without these parameters, which are also removed from later results of this object. */
  omitSearchParams(names: readonly string[]): string;
  getHrefWithOmitSearchParams(names: readonly string[]): string;
  getPathnameTailWithOmitSearchParams(names: readonly string[]): string;
}

/** Also accepts incomplete addresses. */
export function parseUrl(address = location.href): ParsedUrl {
  const [beforeHash, hash] = splitAt(address, '#');
  const [beforeQuery, search] = splitAt(beforeHash, '?');
  const origin = /^https?:\/\/[^/]*/i.exec(beforeQuery)?.[0] ?? '';
  const pathname = beforeQuery.slice(origin.length) || '/';
  const params = new URLSearchParams(search);
  const tail = (names: readonly string[]) => `${pathname}${without(new URLSearchParams(search), names)}${hash}`;
  return {
    origin,
    pathname,
    search,
    hash,
    getSearchParam: (name) => params.get(name) ?? undefined,
    omitSearchParams: (names) => without(params, names),
    getHrefWithOmitSearchParams: (names) => origin + tail(names),
    getPathnameTailWithOmitSearchParams: tail,
  };
}

export function getPathname(address?: string): string {
  return parseUrl(address).pathname;
}

function without(params: URLSearchParams, names: readonly string[]): string {
  for (const name of names) params.delete(name);
  return params.size > 0 ? `?${params}` : '';
}

/** Splits at the first occurrence of a character, which stays with the second part. */
function splitAt(text: string, sign: string): [before: string, from: string] {
  const at = text.indexOf(sign);
  return at < 0 ? [text, ''] : [text.slice(0, at), text.slice(at)];
}
