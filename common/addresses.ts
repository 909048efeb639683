const scheme = /^[a-z][a-z\d+.-]*:\/\//i;

/** Whether a text starts with a scheme and "://"; `data:` and `mailto:` addresses don't. */
export function isAbsoluteUrl(text: string): boolean {
  return scheme.test(text);
}

/**
 * Returns the address that a link on a board opens: a web page or an e-mail address, because any other scheme might run
 * a script. A missing scheme is added. Returns undefined if the text is no such address.
 */
export function linkAddress(text: string): string | undefined {
  const link = text.trim();
  if (link === '') return undefined;
  const isLetter = /^[^\s/:]+@[^\s/:]+$/.test(link);
  const address = /^[a-z][a-z\d+.-]*:/i.test(link) ? link : `${isLetter ? 'mailto:' : 'https://'}${link}`;
  return URL.canParse(address) && /^(?:https?|mailto):$/.test(new URL(address).protocol) ? address : undefined;
}

/** Resolves a path in a widget's folder against a base. An absolute address isn't changed. */
export function resolveWidgetEntry(path: string, base: string, bundle: string): string {
  if (isAbsoluteUrl(path)) return path;
  const joined = [base, bundle, path]
    .map((part) => part.replace(/^\/+|\/+$/g, ''))
    .filter((part) => part !== '')
    .join('/');
  return base.startsWith('/') ? `/${joined}` : joined;
}

export type Query = string | Readonly<Record<string, unknown>>;

export function toQueryString(query: Query): string {
  if (typeof query === 'string') return query.replace(/^\?/, '');
  return Object.entries(query)
    .map(([name, value]) => `${encodeURIComponent(name)}=${encodeURIComponent(String(value))}`)
    .join('&');
}

/** Returns the parts before and after the first separator. Without a separator the second is undefined. */
export function splitAtFirst(text: string, separator: string): [string, string | undefined] {
  const at = text.indexOf(separator);
  return at < 0 ? [text, undefined] : [text.slice(0, at), text.slice(at + separator.length)];
}

/** Appends to the entry's query, and replaces its hash. */
export function appendEntryQueryAndHash(entry: string, query?: Query, hash?: string): string {
  if (query === undefined && hash === undefined) return entry;
  const [address, ownHash] = splitAtFirst(entry, '#');
  const [path, ownQuery] = splitAtFirst(address, '?');
  const queries = [ownQuery, query === undefined ? undefined : toQueryString(query)].filter(Boolean).join('&');
  const fragment = hash === undefined ? ownHash : hash.replace(/^#/, '');
  return `${path}${queries && `?${queries}`}${fragment ? `#${fragment}` : ''}`;
}

/** Removes the values from an address's query and hash, which may be secrets, so that it can be logged. */
export function withoutQueryValues(address: string): string {
  return address.replace(/[?#].*$/s, (rest) => rest.replace(/=[^&#]*/g, '=…'));
}
