import { liesFlat } from './read-top-face.ts';
import { type DieBody, isFasterThan, isOnTable, throwAgain } from './throw-dice.ts';

const CALM_STEPS = 30;
const CALM = 0.05;

/**
 * Detects once for each throw that all dice lie still and flat. Dice that lean or have left the table are thrown again.
 */
export class SettleDetector {
  #calmSteps = 0;
  #hasTold = false;

  /** Call this after each step of the simulation. Returns true once when the dice have come to rest. */
  look(bodies: readonly DieBody[]): boolean {
    if (this.#hasTold || bodies.length === 0) return false;
    this.#calmSteps = bodies.some(isFasterThan(CALM)) ? 0 : this.#calmSteps + 1;
    if (this.#calmSteps < CALM_STEPS) return false;
    const unclear = bodies.filter((body) => !isOnTable(body) || !liesFlat(body.rotation()));
    unclear.forEach(throwAgain);
    this.#calmSteps = 0;
    this.#hasTold = unclear.length === 0;
    return this.#hasTold;
  }

  reset(): void {
    this.#calmSteps = 0;
    this.#hasTold = false;
  }
}
