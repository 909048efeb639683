import { getPublicSuffix } from 'tough-cookie';

export type Relation = 'same-origin' | 'same-site' | 'cross-site' | 'none';

/** Returns the `Sec-Fetch-Site` value of a request from one real address to another; "none" if no page sends it. */
export function relationOf(from: string | undefined, to: string): Relation {
  if (from === undefined) return 'none';
  if (!URL.canParse(from)) return 'cross-site';
  const [one, other] = [new URL(from), new URL(to)];
  if (one.protocol === 'file:') return 'cross-site';
  if (one.origin === other.origin) return 'same-origin';
  return one.protocol === other.protocol && siteOf(one) === siteOf(other) ? 'same-site' : 'cross-site';
}

/** Returns the registrable domain. For an IP address or a name without a dot, that is the host name itself. */
function siteOf({ hostname }: URL): string {
  const isNumber = hostname.startsWith('[') || /^[\d.]+$/.test(hostname);
  return (!isNumber && getPublicSuffix(hostname, { allowSpecialUseDomain: true, ignoreError: true })) || hostname;
}
