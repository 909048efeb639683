import { easeElasticOut } from 'd3-ease';

/** Position of the pointer in degrees clockwise from the top, where the first slice begins. */
const POINTER = 90;

export interface Spin {
  /** The drawn item, which ends up at the pointer. */
  item: number;
  /** Start and end of the rotation, in degrees clockwise. */
  from: number;
  to: number;
}

/**
 * Draws an item, all with the same chance, and a rotation of seven to ten turns that ends at it. `taken` are items that
 * must not be drawn.
 */
export function drawSpin(
  count: number,
  taken: ReadonlySet<number>,
  { from, clockwise, random = Math.random }: { from: number; clockwise: boolean; random?: () => number },
): Spin {
  const open = Array.from({ length: count }, (_, item) => item).filter((item) => !taken.has(item));
  const item = open[Math.floor(random() * open.length)]!;
  const rest = turned(POINTER - ((item + 0.5) * 360) / count);
  const start = turned(from);
  const turns = 7 + Math.floor(random() * 3);
  return { item, from: start, to: clockwise ? rest + turns * 360 : rest - turns * 360 };
}

/** Normalises an angle to 0–360 degrees. */
export function turned(angle: number): number {
  return ((angle % 360) + 360) % 360;
}

/** The items that were drawn in the current round. A new round begins when all have been, or when the items change. */
export class DrawnItems {
  #titles = '';
  readonly #drawn = new Set<number>();

  of(titles: readonly string[]): ReadonlySet<number> {
    const now = JSON.stringify(titles);
    if (now !== this.#titles) this.clear();
    this.#titles = now;
    return this.#drawn;
  }

  add(item: number, count: number): void {
    this.#drawn.add(item);
    if (this.#drawn.size >= count) this.clear();
  }

  clear(): void {
    this.#drawn.clear();
  }
}

/** With this period the curve doesn't oscillate. It begins fast and slows down, like a wheel with friction. */
const curve = easeElasticOut.amplitude(3).period(2);
/** The curve is negative before this time, which would make the wheel stand still at first. So the spin begins here. */
const ENTRY = crossing();

export function wheelEasing(time: number): number {
  return time >= 1 ? 1 : Math.max(0, curve(ENTRY + time * (1 - ENTRY)));
}

/** The same curve as a CSS easing function, so that the browser can run the animation by itself. */
export function wheelEasingText(): string {
  const samples = 120;
  const points = Array.from({ length: samples + 1 }, (_, at) => wheelEasing(at / samples).toFixed(5));
  return `linear(${points.join(', ')})`;
}

/** Finds the time at which the curve crosses zero. */
function crossing(): number {
  let [below, above] = [0.02, 0.2];
  for (let step = 0; step < 40; step += 1) {
    const middle = (below + above) / 2;
    if (curve(middle) < 0) below = middle;
    else above = middle;
  }
  return above;
}
