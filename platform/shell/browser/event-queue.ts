import type { Log } from './log.ts';

/**
 * Emits events only when the whole change that caused them is complete, so that no listener sees a half-changed
 * desktop. Events caused by a listener come after those that were already waiting.
 */
export class EventQueue {
  readonly #log: Log;
  readonly #waiting: (() => void)[] = [];
  #depth = 0;
  #telling = false;

  constructor(log: Log) {
    this.#log = log;
  }

  /** Runs a change. Its events are emitted when the outermost batch has ended. */
  batch<Result>(work: () => Result): Result {
    this.#depth += 1;
    try {
      return work();
    } finally {
      this.#depth -= 1;
      this.#tell();
    }
  }

  add(event: () => void): void {
    this.#waiting.push(event);
    this.#tell();
  }

  /** Emits the waiting events. A listener that throws doesn't stop the others. */
  #tell(): void {
    if (this.#depth > 0 || this.#telling) return;
    this.#telling = true;
    for (let event = this.#waiting.shift(); event; event = this.#waiting.shift()) {
      try {
        event();
      } catch (error) {
        this.#log.error('A listener of the desktop failed:', error);
      }
    }
    this.#telling = false;
  }
}

/** An event that its listeners may prevent. */
export class PreventableEvent {
  prevented = false;

  prevent(): void {
    this.prevented = true;
  }
}
