/** Frames that are looked at together, in milliseconds each: one late frame says nothing. */
const LOOKED_AT = 8;
const LATE = 24;
const STEP = 0.75;
const LEAST = 0.4;
/** After such a pause nothing was late: the scene had rested. */
const PAUSE = 1000;
/** What a step must save to be worth its blur. */
const GAIN = 0.93;

/** How finely a moving picture is drawn: more coarsely as long as frames come late, and that helps. */
export class Resolution {
  #scale = 1;
  #frames = 0;
  #time = 0;
  #before: number | undefined;
  #isHopeless = false;

  /** A part of the full resolution, for the frame that comes so long after the last. */
  afterFrame(milliseconds: number): number {
    if (milliseconds > PAUSE) return this.#scale;
    this.#frames += 1;
    this.#time += milliseconds;
    if (this.#frames < LOOKED_AT || this.#isHopeless) return this.#scale;
    const interval = this.#time / this.#frames;
    [this.#frames, this.#time] = [0, 0];
    if (this.#before !== undefined && interval > GAIN * this.#before) {
      // A slow display, say, or a busy processor.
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

  /** What moves next starts as the last ended. */
  rest(): void {
    [this.#frames, this.#time] = [0, 0];
    this.#before = undefined;
    this.#isHopeless = false;
  }
}
