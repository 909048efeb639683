import type { Point } from '#common';

/** Expected change of speed, in slide units per square millisecond. */
const unrest = 0.02;
/** Expected speed at the first sample, in slide units per millisecond. */
const firstSpeed = 1;

/** Removes noise from samples: weighs each one against where the pointer was heading. */
export class KalmanFilter {
  /** Squared distance that a sample may be off. */
  readonly #noise: number;
  #place: Point | undefined;
  #speed: Point = { x: 0, y: 0 };
  #time = 0;
  /** Variance of the position and the speed, and their covariance; the same for x and y. */
  #placeSpread = 0;
  #speedSpread = firstSpeed ** 2;
  #jointSpread = 0;

  /** `trembling` is how far a sample is usually off, in slide units. */
  constructor(trembling: number) {
    this.#noise = trembling ** 2;
    this.#placeSpread = this.#noise;
  }

  /** Returns the probable position of the pointer. A sample with the same time as the last one is a duplicate. */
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
