import type { Remover } from '#common';
import type { Insets } from '#hub';

/** The edges of the area that the hub's own surfaces cover. */
export class HubBounds {
  #value: Insets = { top: 0, bottom: 0, left: 0, right: 0 };
  readonly #listeners = new Set<(bounds: Insets) => void>();

  get(): Insets {
    return this.#value;
  }

  update(value: Insets): void {
    this.#value = value;
    for (const listener of [...this.#listeners]) {
      try {
        listener(value);
      } catch (error) {
        console.error('Error in bounds listener:', error);
      }
    }
  }

  subscribe(listener: (bounds: Insets) => void): Remover {
    this.#listeners.add(listener);
    return () => void this.#listeners.delete(listener);
  }
}
