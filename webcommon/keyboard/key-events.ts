export function isActivation({ key }: KeyboardEvent): boolean {
  return key === 'Enter' || key === ' ';
}

/** Stops an event completely: no other listener gets it, and the browser does nothing. */
export function consume(event: Event): void {
  event.preventDefault();
  event.stopImmediatePropagation();
}

/**
 * Remembers keys whose press was handled, so that their release can be hidden from the page. Otherwise, closing a list
 * with Escape would also close the screen around it, which listens for the release.
 */
export class SwallowedReleases {
  readonly #keys = new Set<string>();

  afterPress({ key }: KeyboardEvent): void {
    this.#keys.add(key);
  }

  /** Consumes the release of such a key and returns true. Synthetic events are left alone. */
  swallow(event: KeyboardEvent): boolean {
    if (!event.isTrusted || !this.#keys.delete(event.key)) return false;
    consume(event);
    return true;
  }
}
