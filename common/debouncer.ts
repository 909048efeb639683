import type { ValueOf } from './values.ts';

export const DebounceMode = { DEBOUNCE: 'DEBOUNCE', THROTTLE: 'THROTTLE', LATEST: 'LATEST' } as const;
export type DebounceMode = ValueOf<typeof DebounceMode>;

/**
 * Slows a burst of events down to one call. DEBOUNCE runs the last event, one interval after the burst has ended;
 * THROTTLE runs the first at once and drops the others for one interval; LATEST does too, but runs the last of the
 * dropped ones at the interval's end.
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

  /** Runs at once what is still to come. */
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

  /** Lets nothing through for one interval. */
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
