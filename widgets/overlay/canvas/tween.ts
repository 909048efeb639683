import { FrameTask } from './frame-task.ts';
import { clamp01, easeOutCubic, lerp } from './motion.ts';

interface TweenOptions<Values> {
  /** In milliseconds. */
  duration: number;
  /** Called with the values of each frame. */
  write: (values: Values) => void;
  /** Whether to jump to the end on the next frame. */
  isImmediate?: () => boolean;
}

/** Moves values smoothly to their targets in a fixed time. */
export class Tween<Values extends Readonly<Record<string, number>>> {
  readonly #options: TweenOptions<Values>;
  readonly #frame = new FrameTask((now) => this.#step(now));
  #start: Values | undefined;
  #target: Values | undefined;
  #startedAt = 0;

  constructor(options: TweenOptions<Values>) {
    this.#options = options;
  }

  get target(): Values | undefined {
    return this.#target;
  }

  /** Starts a movement. Replaces a running one. */
  run(start: Values, target: Values): void {
    this.#start = start;
    this.#target = target;
    this.#startedAt = performance.now();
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
    const { duration, write, isImmediate } = this.#options;
    const [start, target] = [this.#start, this.#target];
    if (!start || !target) return;
    const progress = isImmediate?.() ? 1 : clamp01((now - this.#startedAt) / duration);
    if (progress === 1) this.#target = undefined;
    else this.#frame.request();
    const share = easeOutCubic(progress);
    const values = Object.entries(target).map(([name, end]) => [name, lerp(start[name] ?? end, end, share)]);
    write(progress === 1 ? target : (Object.fromEntries(values) as Values));
  }
}
