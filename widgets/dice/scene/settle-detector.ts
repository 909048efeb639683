import { type DieBody, isFasterThan } from './throw-dice.ts';

const CALM_FRAMES = 30;
const CALM = 0.05;

/** Tells once for each throw that all dice lie still. */
export class SettleDetector {
  #calmFrames = 0;
  #hasTold = false;

  /** Looks at the dice once a frame, and answers whether they have just come to rest. */
  look(bodies: readonly DieBody[]): boolean {
    if (this.#hasTold || bodies.length === 0) return false;
    this.#calmFrames = bodies.some(isFasterThan(CALM)) ? 0 : this.#calmFrames + 1;
    this.#hasTold = this.#calmFrames >= CALM_FRAMES;
    return this.#hasTold;
  }

  reset(): void {
    this.#calmFrames = 0;
    this.#hasTold = false;
  }
}
