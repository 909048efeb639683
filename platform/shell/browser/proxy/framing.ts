import type { IncomingHttpHeaders } from 'node:http';

/**
 * Returns a check whether a page's server lets another page frame it, by both real addresses; undefined if every page
 * may. Its content security policy decides, or without `frame-ancestors` there the older `X-Frame-Options`.
 */
export function framingRule(headers: IncomingHttpHeaders, page: string): ((framing: string) => boolean) | undefined {
  const policies = String(headers['content-security-policy'] ?? '').split(',');
  const told = policies.flatMap((policy) => ancestorsIn(policy) ?? []);
  const lists = told.length > 0 ? told : olderRule(headers['x-frame-options']);
  if (lists.length === 0) return undefined;
  return (framing) =>
    lists.every((sources) => sources.some((source) => matches(source, new URL(framing), new URL(page))));
}

/** Returns the sources of `frame-ancestors`, wrapped in a list, so that an empty list isn't lost: it allows no page. */
function ancestorsIn(policy: string): string[][] | undefined {
  const directives = policy.split(';').map((directive) => directive.trim().toLowerCase().split(/\s+/));
  const found = directives.find(([name]) => name === 'frame-ancestors');
  return found && [found.slice(1)];
}

/** Reads `X-Frame-Options`. Contradicting values allow no page; unknown ones are ignored. */
function olderRule(header: string | string[] | undefined): string[][] {
  const values = new Set(
    String(header ?? '')
      .toLowerCase()
      .split(',')
      .map((value) => value.trim()),
  );
  if (values.has('deny') || (values.has('sameorigin') && values.size > 1)) return [[]];
  return values.has('sameorigin') ? [["'self'"]] : [];
}

function matches(source: string, framing: URL, page: URL): boolean {
  if (source === "'self'") return framing.origin === page.origin && framing.protocol !== 'file:';
  if (source === '*') return /^https?:$/.test(framing.protocol);
  const scheme = /^([a-z][a-z0-9+.-]*:)$/.exec(source)?.[1];
  if (scheme) return fitsScheme(scheme, framing);
  const parts = /^(?:([a-z][a-z0-9+.-]*:)\/\/)?(\[[0-9a-f:]+\]|[a-z0-9_.*-]+)(?::(\d+|\*))?(?:\/.*)?$/.exec(source);
  if (!parts) return false;
  const [, ownScheme = page.protocol, host = '', port = ''] = parts;
  const fitsHost =
    host === '*' || (host.startsWith('*.') ? framing.hostname.endsWith(host.slice(1)) : framing.hostname === host);
  const fitsPort = port === '*' || (framing.port || defaultPort(framing)) === (port || defaultPort(framing));
  return fitsScheme(ownScheme, framing) && fitsHost && fitsPort;
}

/** A source with `http:` also allows `https:`. */
function fitsScheme(scheme: string, { protocol }: URL): boolean {
  return protocol === scheme || (scheme === 'http:' && protocol === 'https:');
}

function defaultPort({ protocol }: URL): string {
  return protocol === 'https:' ? '443' : '80';
}
