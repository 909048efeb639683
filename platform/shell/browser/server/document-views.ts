/**
 * Remembers which view shows which document. A request names the document that it comes from, not the window, so this
 * is how its view is found.
 */
export class DocumentViews {
  readonly #views = new Map<string, number>();
  readonly #latest = new Map<string, number>();

  note(address: URL, view: number): void {
    const key = keyOf(address);
    // Insert again at the end, so that the oldest entries are removed first.
    this.#views.delete(key);
    this.#views.set(key, view);
    this.#latest.set(address.host, view);
    if (this.#views.size > 1000) this.#views.delete(this.#views.keys().next().value!);
  }

  /**
   * Returns the view that a request comes from. Some pages send no referrer; then the latest view of their host is the
   * likely one.
   */
  viewAsking(referrer: string, host: string): number | undefined {
    const from = URL.canParse(referrer) ? new URL(referrer) : undefined;
    return (from && (this.#views.get(keyOf(from)) ?? this.#latest.get(from.host))) ?? this.#latest.get(host);
  }
}

function keyOf({ host, pathname, search }: URL): string {
  return `${host}${pathname}${search}`;
}
