import { FrameTask } from './frame-task.ts';
import { glideFactor, lerp } from './motion.ts';

/** Time constant in milliseconds: after this time a glide has covered 63% of the distance. */
export const REMOTE_INTERP_TIME_CONSTANT = 50;
/** A glide ends within this distance of its target (pixels). */
export const REMOTE_INTERP_SNAP = 0.5;

type Numbers = Readonly<Record<string, number>>;

interface GlideStart<Values> {
  /** Returns the current values, from which the glide starts. */
  from: Values;
  /** Whether the change comes from the teacher's input here, not from another surface. */
  isOwnInput: boolean;
}

/** Moves values smoothly to their targets. The movement slows down near the end. */
export class Glide<Values extends Numbers> {
  readonly #write: (values: Values, isOwnInput: boolean) => void;
  readonly #frame = new FrameTask((now) => this.#step(now));
  #values: Values | undefined;
  #target: Values | undefined;
  #isOwnInput = false;
  #lastTime = 0;

  /** `write` is called with the values of each frame. */
  constructor(write: (values: Values, isOwnInput: boolean) => void) {
    this.#write = write;
  }

  get target(): Values | undefined {
    return this.#target;
  }

  get isOwnInput(): boolean {
    return this.#target !== undefined && this.#isOwnInput;
  }

  to(target: Values, { from, isOwnInput }: GlideStart<Values>): void {
    if (!this.#target) this.#lastTime = performance.now();
    this.#values = from;
    this.#target = target;
    this.#isOwnInput = isOwnInput;
    this.#frame.request();
  }

  cancel(): void {
    this.#target = undefined;
    this.#frame.cancel();
  }

  destroy(): void {
    this.cancel();
    this.#frame.destroy();
  }

  #step(now: number): void {
    if (!this.#target || !this.#values) return;
    const share = glideFactor(Math.max(1, now - this.#lastTime), REMOTE_INTERP_TIME_CONSTANT);
    this.#lastTime = now;
    this.#values = approach(this.#values, this.#target, share);
    if (hasArrived(this.#values, this.#target)) this.#target = undefined;
    else this.#frame.request();
    this.#write(this.#values, this.#isOwnInput);
  }
}

function approach<Values extends Numbers>(values: Values, target: Values, share: number): Values {
  const next = Object.entries(target).map(([name, end]) => {
    const value = values[name] ?? end;
    return [name, Math.abs(end - value) < REMOTE_INTERP_SNAP ? end : lerp(value, end, share)];
  });
  return Object.fromEntries(next) as Values;
}

function hasArrived(values: Numbers, target: Numbers): boolean {
  return Object.entries(target).every(([name, end]) => values[name] === end);
}
