/**
 * Number of frames that are evaluated together, because a single late frame means nothing. The next limit is in
 * milliseconds per frame.
 */
const LOOKED_AT = 8;
const LATE = 24;
const STEP = 0.75;
const LEAST = 0.4;
/** After a longer pause the frame wasn't late: drawing had stopped. */
const PAUSE = 1000;
/** A lower resolution must reduce the time per frame to this share. Otherwise it isn't worth the blur. */
const GAIN = 0.93;

/** Adjusts the resolution of a moving scene. It is reduced while frames are late, as long as that helps. */
export class Resolution {
  #scale = 1;
  #frames = 0;
  #time = 0;
  #before: number | undefined;
  #isHopeless = false;

  /** Call this for each frame with the time since the last one. Returns the share of the full resolution to use. */
  afterFrame(milliseconds: number): number {
    if (milliseconds > PAUSE) return this.#scale;
    this.#frames += 1;
    this.#time += milliseconds;
    if (this.#frames < LOOKED_AT || this.#isHopeless) return this.#scale;
    const interval = this.#time / this.#frames;
    [this.#frames, this.#time] = [0, 0];
    if (this.#before !== undefined && interval > GAIN * this.#before) {
      // A lower resolution didn't help, for example because the display or the processor is slow.
      this.#scale /= STEP;
      this.#isHopeless = true;
    } else if (interval > LATE && this.#scale * STEP > LEAST) {
      this.#before = interval;
      this.#scale *= STEP;
    } else {
      this.#before = undefined;
    }
    return this.#scale;
  }

  /** Call this when the scene has stopped moving. The next movement begins with the same resolution. */
  rest(): void {
    [this.#frames, this.#time] = [0, 0];
    this.#before = undefined;
    this.#isHopeless = false;
  }
}
