import { isDeepStrictEqual } from 'node:util';
import { type Ga4Client, type Ga4Payload, isRefusal } from './ga4-client.ts';

const BATCH_SIZE = 20;
const FLUSH_INTERVAL_MS = 5000;
/** Maximum number of events that wait while there is no network. The oldest are dropped. */
const MAX_QUEUE_LENGTH = 1000;

/** Sends events in batches, in order. They wait while there is no network. */
export class Ga4BatchHandler {
  readonly #client: Pick<Ga4Client, 'sendWithRetry'>;
  readonly #timer = setInterval(() => this.flush(), FLUSH_INTERVAL_MS);
  #queue: Ga4Payload[] = [];
  #running: Promise<boolean> | undefined;

  constructor(client: Pick<Ga4Client, 'sendWithRetry'>) {
    this.#client = client;
    this.#timer.unref();
  }

  get size(): number {
    return this.#queue.length;
  }

  add(payload: Ga4Payload): void {
    this.#queue = [...this.#queue, payload].slice(-MAX_QUEUE_LENGTH);
    if (this.#queue.length >= BATCH_SIZE) this.flush();
  }

  /** Sends the next batch, unless one is being sent. Returns whether it was sent or given up; never rejects. */
  async flush(): Promise<boolean> {
    if (this.#running || this.#queue.length === 0) return false;
    this.#running = this.#sendNext();
    const succeeded = await this.#running;
    this.#running = undefined;
    return succeeded;
  }

  /** Sends the waiting events, as far as the network allows. */
  async stop(): Promise<void> {
    clearInterval(this.#timer);
    await this.#running;
    while (await this.flush());
  }

  async #sendNext(): Promise<boolean> {
    const batch = nextBatch(this.#queue);
    try {
      await this.#client.sendWithRetry(batch);
    } catch (error) {
      if (!isRefusal(error)) return false;
      console.warn(`${batch.length} usage events were refused:`, (error as Error).message);
    }
    this.#queue = this.#queue.filter((payload) => !batch.includes(payload));
    return true;
  }
}

/** Returns the oldest events, as long as they share the same user and properties. */
export function nextBatch(queue: readonly Ga4Payload[]): readonly Ga4Payload[] {
  const { events: _, ...user } = queue[0]!;
  const end = queue.findIndex(({ events: _, ...other }) => !isDeepStrictEqual(other, user));
  return queue.slice(0, Math.min(end < 0 ? queue.length : end, BATCH_SIZE));
}
