import { liesFlat } from './read-top-face.ts';
import { type DieBody, diceWorld, isFasterThan, isOnTable, throwAgain } from './throw-dice.ts';

const CALM_STEPS = 30;
const CALM = 0.05;
/** Above this, a die lies on another one, whose number it hides. */
const MAX_HEIGHT = 1.5 * diceWorld.halfExtent;

/**
 * Detects once for each throw that all dice lie still and flat on the table. Dice that lean, lie on another one or have
 * left the table are thrown again.
 */
export class SettleDetector {
  #calmSteps = 0;
  #hasTold = false;

  /** Call this after each step of the simulation. Returns true once when the dice have come to rest. */
  look(bodies: readonly DieBody[]): boolean {
    if (this.#hasTold || bodies.length === 0) return false;
    this.#calmSteps = bodies.some(isFasterThan(CALM)) ? 0 : this.#calmSteps + 1;
    if (this.#calmSteps < CALM_STEPS) return false;
    const unclear = bodies.filter(
      (body) => !isOnTable(body) || body.translation().y > MAX_HEIGHT || !liesFlat(body.rotation()),
    );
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
