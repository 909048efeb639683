/** Facts about a request. The `Sec-Fetch` headers come from the browser; a page can't set them. */
export interface RequestFacts {
  /** Whether it has the host's cookie of this run. */
  known: boolean;
  /** Whether it has a ticket for this host, or the run's secret. */
  ticket: boolean;
  /** `Sec-Fetch-Site`. */
  site: string | undefined;
  /** `Sec-Fetch-Mode`. */
  mode: string | undefined;
  origin: string | undefined;
  /** The origin of the requested host. */
  ownOrigin: string;
}

/**
 * Whether to allow a request to a host of the suite. A ticket allows one document, or the first request that a document
 * makes. Everything else needs the host's cookie, and must come from the host's own pages or directly from the user. To
 * the browser all hosts of the suite are one site, so with the cookie alone one app could read another's files.
 */
export function mayRequest({ known, ticket, site, mode, origin, ownOrigin }: RequestFacts): boolean {
  if (ticket && (mode === undefined || mode === 'navigate' || site === 'same-origin')) return true;
  const own = site === undefined || site === 'same-origin' || site === 'none';
  return known && own && (origin === undefined || origin === ownOrigin);
}

/** Whether to allow a WebSocket. Not every browser sends `Sec-Fetch` headers with those, but all send the origin. */
export function mayConnect({
  known,
  origin,
  ownOrigin,
}: Pick<RequestFacts, 'known' | 'origin' | 'ownOrigin'>): boolean {
  return known && origin === ownOrigin;
}
