/**
 * Which view shows which document of the server. A request tells the document that it comes from, not the window, so
 * this is how a page's requests find their view.
 */
export class DocumentViews {
  readonly #views = new Map<string, number>();
  readonly #latest = new Map<string, number>();

  note(address: URL, view: number): void {
    const key = keyOf(address);
    // The newest last, so that what is forgotten is the oldest.
    this.#views.delete(key);
    this.#views.set(key, view);
    this.#latest.set(address.host, view);
    if (this.#views.size > 1000) this.#views.delete(this.#views.keys().next().value!);
  }

  /** Some pages keep their address to themselves; their host's latest view is then the likely one. */
  viewAsking(referrer: string, host: string): number | undefined {
    const from = URL.canParse(referrer) ? new URL(referrer) : undefined;
    return (from && (this.#views.get(keyOf(from)) ?? this.#latest.get(from.host))) ?? this.#latest.get(host);
  }
}

function keyOf({ host, pathname, search }: URL): string {
  return `${host}${pathname}${search}`;
}
