import { Emitter, type Remover } from '#common';
import type { Insets } from '#hub';

/** How far the hub's own surfaces reach in from each edge. */
export class HubBounds {
  #value: Insets = { top: 0, bottom: 0, left: 0, right: 0 };
  readonly #events = new Emitter<{ change: [bounds: Insets] }>();

  get(): Insets {
    return this.#value;
  }

  update(value: Insets): void {
    this.#value = value;
    this.#events.emit('change', value);
  }

  subscribe(listener: (bounds: Insets) => void): Remover {
    return this.#events.on('change', listener);
  }
}
