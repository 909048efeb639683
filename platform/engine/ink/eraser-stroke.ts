import { circleSize } from './center-line.ts';
import { type Piece, sweep } from './outline.ts';

/** A stretch of an eraser's way. It takes ink away that was there when the eraser passed, and none that came later. */
export interface Wipe {
  area: Piece;
  /** The order of the topmost object at that time. */
  topOrder: number;
}

/** An eraser under a hand. */
export class EraserStroke {
  readonly wipes: Wipe[] = [];
  readonly #radius: number;
  readonly #circles: number[] = [];
  #wiped = 0;

  constructor(diameter: number) {
    this.#radius = diameter / 2;
  }

  add(x: number, y: number): void {
    const last = this.#circles.length - circleSize;
    if (last >= 0 && Math.hypot(x - this.#circles[last]!, y - this.#circles[last + 1]!) < 0.3) return;
    this.#circles.push(x, y, this.#radius, 0);
  }

  leave(x: number, y: number): void {
    this.add(x, y);
  }

  /** The way since the last call, if there is any. */
  advance(topOrder: number): Wipe | undefined {
    const last = this.#circles.length / circleSize - 1;
    if (last < 0 || (this.#wiped === last && this.wipes.length > 0)) return;
    const area = sweep(this.#circles, this.#wiped, last, () => this.#radius, { start: true, end: true });
    this.#wiped = last;
    const wipe = { area, topOrder };
    this.wipes.push(wipe);
    return wipe;
  }
}
