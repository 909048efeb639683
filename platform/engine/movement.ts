import type { Transform } from './records/index.ts';
import { inverse, multiply } from './transform.ts';

/** How a hand came to what its gesture has changed, for whoever shows it again. Times are those of `performance.now()`. */
export interface Movement {
  readonly began: number;
  /**
   * Where the objects were that it carried: a time and a transform for each moment, seven numbers in a row. The transform
   * leads there from where they are in the end.
   */
  readonly carried?: readonly number[];
  /** When an eraser was at each corner of the way that it left on an object, by the id of that. */
  readonly wiped?: ReadonlyMap<string, readonly number[]>;
}

/** Nobody sees more moments than a recording has (milliseconds between them). */
const interval = 1000 / 30;

/** Notes where a hand is while it carries or draws up something. */
export class Carrying {
  readonly #began = performance.now();
  readonly #moments: { time: number; transform: Transform }[] = [];

  /** Any transform, as long as it is always seen from the same place. */
  note(transform: Transform): void {
    const time = performance.now();
    const last = this.#moments.at(-1);
    const before = this.#moments.at(-2);
    if (last && before && time - before.time < interval) this.#moments.pop();
    this.#moments.push({ time, transform });
  }

  finish(): Movement {
    const end = this.#moments.at(-1);
    if (!end) return { began: this.#began };
    const back = inverse(end.transform);
    const carried = this.#moments.flatMap(({ time, transform }) => [time, ...multiply(transform, back)]);
    return { began: this.#began, carried };
  }
}
