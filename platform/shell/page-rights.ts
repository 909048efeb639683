import type { PageRights } from './views.ts';

/**
 * The kind of page that a document is for the main process. `origin` is what the browser says of the document, `url` what
 * the document says itself: it may choose among its own origin's addresses and no others.
 */
export function kindOf(rights: PageRights | undefined, origin: string, url: string): string | undefined {
  const holds = rights?.origins.some((allowed) => {
    if (allowed === 'file:' || allowed.startsWith('file:/')) return origin === 'file:' && url.startsWith(allowed);
    return originOf(allowed) === origin && originOf(url) === origin && beginsWith(url, allowed);
  });
  return holds ? rights?.kind : undefined;
}

/** "https://app.example" must not hold for "https://app.example.evil.example", nor "/app" for "/application". */
function beginsWith(url: string, allowed: string): boolean {
  const base = new URL(allowed).href;
  return url.startsWith(base) && (/[/?#=&]$/.test(base) || /^([/?#]|$)/.test(url.slice(base.length)));
}

function originOf(url: string): string | undefined {
  return URL.canParse(url) ? new URL(url).origin : undefined;
}
