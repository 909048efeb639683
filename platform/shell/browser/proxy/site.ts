import { getPublicSuffix } from 'tough-cookie';

export type Relation = 'same-origin' | 'same-site' | 'cross-site' | 'none';

/** How a browser would call the way from one real address to another. Without a page that asks it is "none". */
export function relationOf(from: string | undefined, to: string): Relation {
  if (from === undefined) return 'none';
  if (!URL.canParse(from)) return 'cross-site';
  const [one, other] = [new URL(from), new URL(to)];
  if (one.protocol === 'file:') return 'cross-site';
  if (one.origin === other.origin) return 'same-origin';
  return one.protocol === other.protocol && siteOf(one) === siteOf(other) ? 'same-site' : 'cross-site';
}

/** The name that somebody registered: an address in numbers, or a bare name, is its own. */
function siteOf({ hostname }: URL): string {
  const isNumber = hostname.startsWith('[') || /^[\d.]+$/.test(hostname);
  return (!isNumber && getPublicSuffix(hostname, { allowSpecialUseDomain: true, ignoreError: true })) || hostname;
}
