/** Maximum length of a guest's unfinished lines together, and of what he adds to them each second (slide units). */
const maxInk = 100_000;
const inkPerSecond = 30_000;
/** Each sample takes time to draw, even if the pointer rests. So it counts like a line of this length (slide units). */
const inkPerSample = 10;

/**
 * Limits how much of a guest's unfinished lines this page draws: it repaints them with each movement, and has to go on
 * answering whatever arrives. The rest of a line is shown when it is finished.
 */
export class LiveInk {
  #left = inkPerSecond;
  #time = 0;
  readonly #lines = new Map<string, { x: number; y: number; ink: number }>();

  /** Whether there is ink for the next samples of a line: x, y, time and pressure of each. If so, it is used. */
  use(line: string, samples: readonly number[], now = performance.now()): boolean {
    if (samples.length === 0) return true;
    this.#left = Math.min(inkPerSecond, this.#left + ((now - this.#time) * inkPerSecond) / 1000);
    this.#time = now;
    let { x = samples[0]!, y = samples[1]!, ink = 0 } = this.#lines.get(line) ?? {};
    const before = ink;
    for (let at = 0; at < samples.length; at += 4) {
      ink += Math.hypot(samples[at]! - x, samples[at + 1]! - y) + inkPerSample;
      [x, y] = [samples[at]!, samples[at + 1]!];
    }
    const used = [...this.#lines.values()].reduce((sum, one) => sum + one.ink, 0);
    if (ink - before > this.#left || used + ink - before > maxInk) return false;
    this.#left -= ink - before;
    this.#lines.set(line, { x, y, ink });
    return true;
  }

  /** Called when a line has ended. */
  end(line: string): void {
    this.#lines.delete(line);
  }
}
