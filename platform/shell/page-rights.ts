import type { PageRights } from './views.ts';

/**
 * Returns the kind of page that a document counts as; undefined if it has no rights. `origin` is what the browser
 * reports, `url` what the document itself reports, so it can only choose among addresses of its own origin.
 */
export function kindOf(rights: PageRights | undefined, origin: string, url: string): string | undefined {
  const holds = rights?.origins.some((allowed) => {
    if (allowed === 'file:' || allowed.startsWith('file:/')) return origin === 'file:' && url.startsWith(allowed);
    return originOf(allowed) === origin && originOf(url) === origin && beginsWith(url, allowed);
  });
  return holds ? rights?.kind : undefined;
}

/**
 * Whether an address begins with an allowed one. "https://app.example" must not match
 * "https://app.example.evil.example", nor "/app" "/application".
 */
function beginsWith(url: string, allowed: string): boolean {
  const base = new URL(allowed).href;
  return url.startsWith(base) && (/[/?#=&]$/.test(base) || /^([/?#]|$)/.test(url.slice(base.length)));
}

function originOf(url: string): string | undefined {
  return URL.canParse(url) ? new URL(url).origin : undefined;
}
