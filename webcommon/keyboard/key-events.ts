/** Escape, also as remote controls name it. */
export const ESCAPE_KEYS: readonly string[] = ['Escape', 'Esc', 'Back', 'BrowserBack', 'GoBack'];

export function isActivation({ key }: KeyboardEvent): boolean {
  return key === 'Enter' || key === ' ';
}

/** The key is dealt with: no other listener sees it, and the browser does nothing of its own. */
export function consume(event: Event): void {
  event.preventDefault();
  event.stopImmediatePropagation();
}

/**
 * Keys whose press was dealt with and whose release must not reach the page: closing a list with Escape would otherwise
 * also close the screen around it, which listens for the release.
 */
export class SwallowedReleases {
  readonly #keys = new Set<string>();

  afterPress({ key }: KeyboardEvent): void {
    this.#keys.add(key);
  }

  /** Consumes a release that is due; true when it was. A release that a page makes up is for the control that gets it. */
  swallow(event: KeyboardEvent): boolean {
    if (!event.isTrusted || !this.#keys.delete(event.key)) return false;
    consume(event);
    return true;
  }
}
