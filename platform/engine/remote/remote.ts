import { type Calls, converse, type Talk } from './calls.ts';

/** What a file keeps busy for longer than this is given up (milliseconds). */
const longestWait = 30_000;

/** Where something runs that may block or break without harm to the page. */
export interface Place {
  readonly talk: Talk;
  end(): void;
}

/** There was no answer in time, or the place is gone. */
export class RemoteError extends Error {
  override readonly name = 'RemoteError';
}

interface Running {
  ask(name: string, argument: unknown): Promise<unknown>;
  /** Rejects once the place has ended. */
  readonly ended: Promise<never>;
  end(): void;
}

/** Functions that run elsewhere. They are loaded when the first one is called. */
export class Remote<Offered extends Calls<Offered>> {
  readonly #start: () => Promise<Place>;
  readonly #offered: Calls<object>;
  #running: Promise<Running> | undefined;

  /** `offered` is what the other side may ask of the page. */
  constructor(start: () => Promise<Place>, offered: Calls<object> = {}) {
    this.#start = start;
    this.#offered = offered;
  }

  /** Rejects with a `RemoteError` when there is no answer: the place ends then, with all that it knew. */
  async call<Name extends keyof Offered & string>(
    name: Name,
    argument: Parameters<Offered[Name]>[0],
  ): Promise<Awaited<ReturnType<Offered[Name]>>> {
    const starting = this.#running ?? this.#begin();
    this.#running = starting;
    const { ask, ended } = await starting.catch((error) => {
      if (this.#running === starting) this.#running = undefined;
      throw error;
    });
    const timer = setTimeout(() => this.end(), longestWait);
    try {
      return (await Promise.race([ask(name, argument), ended])) as Awaited<ReturnType<Offered[Name]>>;
    } finally {
      clearTimeout(timer);
    }
  }

  /** The next call begins anew. */
  end(): void {
    const running = this.#running;
    this.#running = undefined;
    running?.then(
      ({ end }) => end(),
      () => {},
    );
  }

  async #begin(): Promise<Running> {
    const place = await this.#start();
    let end = () => place.end();
    const ended = new Promise<never>((_, reject) => {
      end = () => {
        place.end();
        reject(new RemoteError('The work took too long, or was ended'));
      };
    });
    // Nobody may be waiting.
    ended.catch(() => {});
    return { ask: converse(place.talk, this.#offered), ended, end };
  }
}

export function inWorker(worker: Worker): Place {
  return { talk: worker, end: () => worker.terminate() };
}
