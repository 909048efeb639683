import type { ValueOf } from './values.ts';

export const DebounceMode = { DEBOUNCE: 'DEBOUNCE', THROTTLE: 'THROTTLE', LATEST: 'LATEST' } as const;
export type DebounceMode = ValueOf<typeof DebounceMode>;

/**
 * Reduces a burst of events to fewer calls. DEBOUNCE runs the last event, one interval after the burst has ended.
 * THROTTLE runs the first immediately and drops the others for one interval. LATEST does the same, but also runs the
 * last of the dropped events when the interval ends.
 */
export class Debouncer {
  readonly #interval: number;
  readonly #mode: DebounceMode;
  #timer: ReturnType<typeof setTimeout> | undefined;
  #allowNextEvent = true;
  #held: (() => void) | undefined;

  constructor(interval: number, mode: DebounceMode = DebounceMode.DEBOUNCE) {
    this.#interval = interval;
    this.#mode = mode;
  }

  processEvent<Args extends unknown[]>(callback: (...args: Args) => void, ...args: Args): void {
    if (this.#mode === DebounceMode.DEBOUNCE) {
      clearTimeout(this.#timer);
      this.#held = () => callback(...args);
      this.#timer = setTimeout(() => this.flush(), this.#interval);
    } else if (this.#allowNextEvent) {
      this.#rest();
      callback(...args);
    } else if (this.#mode === DebounceMode.LATEST) {
      this.#held = () => callback(...args);
    }
  }

  /** Runs a waiting event immediately. */
  flush(): void {
    const held = this.#held;
    this.#held = undefined;
    held?.();
  }

  cancel(): void {
    clearTimeout(this.#timer);
    this.#allowNextEvent = true;
    this.#held = undefined;
  }

  /** Blocks events for one interval. */
  #rest(): void {
    this.#allowNextEvent = false;
    this.#timer = setTimeout(() => {
      this.#allowNextEvent = true;
      if (!this.#held) return;
      this.#rest();
      this.flush();
    }, this.#interval);
  }
}
