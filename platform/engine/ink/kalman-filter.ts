import type { Point } from '#common';

/** How much a hand changes its speed, in slide units by square milliseconds. */
const unrest = 0.02;
/** How fast a hand may be when it comes down, in slide units a millisecond. */
const firstSpeed = 1;

/** Tells the way of a hand from the trembling of its samples: each is weighed against where the hand was going. */
export class KalmanFilter {
  /** The square of how far a sample may lie beside the hand. */
  readonly #noise: number;
  #place: Point | undefined;
  #speed: Point = { x: 0, y: 0 };
  #time = 0;
  /** How uncertain the place is, the speed, and both together: the same along x and y. */
  #placeSpread = 0;
  #speedSpread = firstSpeed ** 2;
  #jointSpread = 0;

  /** `trembling` is how far a sample usually lies beside the hand, in slide units. */
  constructor(trembling: number) {
    this.#noise = trembling ** 2;
    this.#placeSpread = this.#noise;
  }

  /** Answers where the hand probably is. A sample of the same moment as the last one is a repetition. */
  add(sample: Point, time: number): Point {
    const elapsed = time - this.#time;
    this.#time = time;
    if (!this.#place) this.#place = sample;
    else if (elapsed > 0) this.#follow(this.#place, sample, elapsed);
    return this.#place;
  }

  #follow(place: Point, sample: Point, elapsed: number): void {
    const push = (unrest * elapsed) ** 2;
    const placeSpread =
      this.#placeSpread + elapsed * (2 * this.#jointSpread + elapsed * this.#speedSpread) + (push * elapsed ** 2) / 4;
    const jointSpread = this.#jointSpread + elapsed * this.#speedSpread + (push * elapsed) / 2;
    const speedSpread = this.#speedSpread + push;

    const placeGain = placeSpread / (placeSpread + this.#noise);
    const speedGain = jointSpread / (placeSpread + this.#noise);
    const expected = { x: place.x + elapsed * this.#speed.x, y: place.y + elapsed * this.#speed.y };
    const [x, y] = [sample.x - expected.x, sample.y - expected.y];
    this.#place = { x: expected.x + placeGain * x, y: expected.y + placeGain * y };
    this.#speed = { x: this.#speed.x + speedGain * x, y: this.#speed.y + speedGain * y };
    this.#placeSpread = (1 - placeGain) * placeSpread;
    this.#jointSpread = (1 - placeGain) * jointSpread;
    this.#speedSpread = speedSpread - speedGain * jointSpread;
  }
}
