export interface ParsedUrl {
  readonly origin: string;
  readonly pathname: string;
  readonly search: string;
  readonly hash: string;
  getSearchParam(name: string): string | undefined;
  /** The query without these parameters, which stay away from this parsed address. */
  omitSearchParams(names: readonly string[]): string;
  getHrefWithOmitSearchParams(names: readonly string[]): string;
  getPathnameTailWithOmitSearchParams(names: readonly string[]): string;
}

/** Takes apart also what is no whole address. */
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

/** The sign stays with what follows it. */
function splitAt(text: string, sign: string): [before: string, from: string] {
  const at = text.indexOf(sign);
  return at < 0 ? [text, ''] : [text.slice(0, at), text.slice(at)];
}
