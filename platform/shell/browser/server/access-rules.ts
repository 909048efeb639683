/** What a request says of itself. The `Sec-Fetch` headers come from the browser; a page can't set them. */
export interface RequestFacts {
  /** Whether it brings the host's cookie of this run. */
  known: boolean;
  /** Whether it brings a ticket for this very host, or the run's secret. */
  ticket: boolean;
  /** `Sec-Fetch-Site`. */
  site: string | undefined;
  /** `Sec-Fetch-Mode`. */
  mode: string | undefined;
  origin: string | undefined;
  /** The origin of the host that is asked. */
  ownOrigin: string;
}

/**
 * Whether a request may have what a host of the suite holds. A ticket opens one document, or the first thing that a document asks for; everything else needs the
 * host's cookie and must come from the host's own pages, or from the person's hand. All hosts of the suite are one site to
 * the browser, so the cookie alone would let one app read another's files.
 */
export function mayRequest({ known, ticket, site, mode, origin, ownOrigin }: RequestFacts): boolean {
  if (ticket && (mode === undefined || mode === 'navigate' || site === 'same-origin')) return true;
  const own = site === undefined || site === 'same-origin' || site === 'none';
  return known && own && (origin === undefined || origin === ownOrigin);
}

/** Sockets send no `Sec-Fetch` headers everywhere, but always their origin. */
export function mayConnect({
  known,
  origin,
  ownOrigin,
}: Pick<RequestFacts, 'known' | 'origin' | 'ownOrigin'>): boolean {
  return known && origin === ownOrigin;
}
