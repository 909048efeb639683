import { easeElasticOut } from 'd3-ease';

/** Degrees from the top of the wheel, where its first slice begins, to the pointer. */
const POINTER = 90;

export interface Spin {
  /** The item under the pointer at the end. */
  item: number;
  /** Where the wheel turns from and to, in degrees clockwise. */
  from: number;
  to: number;
}

/**
 * Draws an item, each as likely as the others, and the way of the wheel to it: seven to ten turns and a bit. `taken`
 * holds the items that must not come up.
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

/** An angle within one turn. */
export function turned(angle: number): number {
  return ((angle % 360) + 360) % 360;
}

/** The items that have come up since the last time that all had. Only other items begin anew. */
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

/** With a period of twice the time the curve has no swing: fast at first, then ever slower, as a wheel with friction. */
const curve = easeElasticOut.amplitude(3).period(2);
/** Before this it falls below its start, and the wheel would stand still. */
const ENTRY = crossing();

export function wheelEasing(time: number): number {
  return time >= 1 ? 1 : Math.max(0, curve(ENTRY + time * (1 - ENTRY)));
}

/** The same curve for the browser, which turns the wheel without the page's help. */
export function wheelEasingText(samples = 120): string {
  const points = Array.from({ length: samples + 1 }, (_, at) => wheelEasing(at / samples).toFixed(5));
  return `linear(${points.join(', ')})`;
}

/** Where the curve comes back to its start. */
function crossing(): number {
  let [below, above] = [0.02, 0.2];
  for (let step = 0; step < 40; step += 1) {
    const middle = (below + above) / 2;
    if (curve(middle) < 0) below = middle;
    else above = middle;
  }
  return above;
}
