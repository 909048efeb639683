export type AbandonReason = 'destroyed' | 'cleared' | 'stall';

export class KeyedSequencerAbandonedError extends Error {
  override readonly name = 'KeyedSequencerAbandonedError';
  readonly reason: AbandonReason;
  readonly key: string;

  constructor(reason: AbandonReason, key: string) {
    super(`Sequenced task abandoned (${reason}) for key "${key}"`);
    this.reason = reason;
    this.key = key;
  }
}

export interface KeyedSequencerOptions {
  /** Timeout of the first entry in a queue, after which the next ones continue; 0 for none. */
  stallTimeoutMs?: number;
  onStall?: (stall: { key: string; depth: number }) => void;
}

/** Runs tasks in parallel, but delivers the results of one key in the order in which the tasks were added. */
export class KeyedSequencer {
  readonly #stallTimeoutMs: number;
  readonly #onStall: KeyedSequencerOptions['onStall'];
  readonly #lanes = new Map<string, Lane>();
  #destroyed = false;

  constructor({ stallTimeoutMs = 10_000, onStall }: KeyedSequencerOptions = {}) {
    this.#stallTimeoutMs = stallTimeoutMs;
    this.#onStall = onStall;
  }

  run<Result>(key: string, work: () => Result | Promise<Result>): Promise<Result> {
    if (this.#destroyed) return Promise.reject(new KeyedSequencerAbandonedError('destroyed', key));
    const entry = new Entry(work);
    const lane = this.#lanes.get(key);
    if (lane) {
      lane.queue.push(entry);
    } else {
      const fresh: Lane = { head: undefined, queue: [entry] };
      this.#lanes.set(key, fresh);
      void this.#drain(key, fresh);
    }
    return entry.result;
  }

  depth(key: string): number {
    const lane = this.#lanes.get(key);
    return lane ? lane.queue.length + (lane.head ? 1 : 0) : 0;
  }

  clear(key: string): void {
    this.#abandon(key, 'cleared');
  }

  destroy(): void {
    this.#destroyed = true;
    for (const key of [...this.#lanes.keys()]) this.#abandon(key, 'destroyed');
  }

  async #drain(key: string, lane: Lane): Promise<void> {
    for (let head = lane.queue.shift(); head; head = lane.queue.shift()) {
      lane.head = head;
      const timer = this.#stallTimeoutMs > 0 && setTimeout(() => this.#giveUp(key, lane), this.#stallTimeoutMs);
      await head.release();
      if (timer) clearTimeout(timer);
    }
    if (this.#lanes.get(key) === lane) this.#lanes.delete(key);
  }

  #giveUp(key: string, lane: Lane): void {
    this.#onStall?.({ key, depth: this.depth(key) });
    lane.head?.abandon(new KeyedSequencerAbandonedError('stall', key));
  }

  #abandon(key: string, reason: AbandonReason): void {
    const lane = this.#lanes.get(key);
    if (!lane) return;
    this.#lanes.delete(key);
    const entries = [...(lane.head ? [lane.head] : []), ...lane.queue.splice(0)];
    for (const entry of entries) entry.abandon(new KeyedSequencerAbandonedError(reason, key));
  }
}

interface Lane {
  head: Queued | undefined;
  queue: Queued[];
}

type Queued = Pick<Entry<unknown>, 'release' | 'abandon'>;

/** A running task, and the result that its caller gets when it is its turn. */
class Entry<Result> {
  readonly result: Promise<Result>;
  readonly #outcome: Promise<Result>;
  #resolve!: (result: Result) => void;
  #reject!: (reason: unknown) => void;

  constructor(work: () => Result | Promise<Result>) {
    this.result = new Promise((resolve, reject) => {
      this.#resolve = resolve;
      this.#reject = reject;
    });
    // Starts at once. An error that it throws synchronously rejects the promise.
    this.#outcome = new Promise((resolve) => resolve(work()));
    // Avoids an unhandled rejection: the caller gets the error with the result.
    this.#outcome.catch(() => {});
  }

  /** Settles the result like the outcome, and waits for that. */
  release(): Promise<void> {
    this.#outcome.then(this.#resolve, this.#reject);
    return this.result.then(
      () => {},
      () => {},
    );
  }

  abandon(reason: KeyedSequencerAbandonedError): void {
    this.#reject(reason);
  }
}
