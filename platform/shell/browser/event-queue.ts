import type { Log } from './log.ts';

/**
 * Tells events only once the whole change that caused them stands, so that no listener meets a half-changed desktop.
 * What a listener changes is told after the events that were already waiting.
 */
export class EventQueue {
  readonly #log: Log;
  readonly #waiting: (() => void)[] = [];
  #depth = 0;
  #telling = false;

  constructor(log: Log) {
    this.#log = log;
  }

  /** Runs a change to its end; its events are told when the outermost one has ended. */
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

  /** A listener that throws must not keep the others from hearing, nor leave the desktop between two states. */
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

/** An event that its listeners may hold back. */
export class PreventableEvent {
  prevented = false;

  prevent(): void {
    this.prevented = true;
  }
}
