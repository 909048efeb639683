import type { Point } from '#common';
import { erase } from './erase.ts';
import type { InkRecord } from './ink.ts';
import type { Piece } from './outline.ts';

/** A stretch of an eraser's way. It takes ink away that was there when the eraser passed, and none that came later. */
export interface Wipe {
  from: Point;
  to: Point;
  radius: number;
  area: Piece;
  /** The order of the topmost object at that time. */
  topOrder: number;
}

/** How far the edge of a wipe may lie beside a true circle. */
const flatness = 0.1;

/** An eraser under a hand. It takes what lies exactly under it, so its way is not smoothed. */
export class EraserStroke {
  readonly wipes: Wipe[] = [];
  readonly #radius: number;
  /** What is left of each object after so many wipes. */
  readonly #left = new Map<InkRecord, { record: InkRecord | undefined; wipes: number }>();
  /** What the hand did since the last wipe; the first point is where that ended. */
  #way: Point[] = [];

  constructor(diameter: number) {
    this.#radius = diameter / 2;
  }

  add(x: number, y: number): void {
    const last = this.#way.at(-1);
    if (!last || Math.hypot(x - last.x, y - last.y) > 0.3) this.#way.push({ x, y });
  }

  leave(x: number, y: number): void {
    this.add(x, y);
  }

  /** Wipes the way since the last call. */
  advance(topOrder: number): Wipe[] {
    const way = this.#way;
    const isTap = way.length === 1 && this.wipes.length === 0;
    const wipes = (isTap ? way : way.slice(1)).map((to, index) => this.#wipe(way[index]!, to, topOrder));
    this.#way = way.slice(-1);
    this.wipes.push(...wipes);
    return wipes;
  }

  /**
   * What the eraser has left of an object, if anything. Asked in every frame, it has little to work out each time, and
   * nothing waits for the moment in which the hand lifts.
   */
  leftOf(object: InkRecord): InkRecord | undefined {
    const left = this.#left.get(object) ?? { record: object, wipes: 0 };
    if (left.record) left.record = erase(left.record, this.wipes.slice(left.wipes));
    left.wipes = this.wipes.length;
    this.#left.set(object, left);
    return left.record;
  }

  #wipe(from: Point, to: Point, topOrder: number): Wipe {
    const radius = this.#radius;
    const half = Math.max(4, Math.ceil(Math.PI / 2 / Math.acos(1 - Math.min(flatness / radius, 0.5))));
    const start = Math.atan2(to.y - from.y, to.x - from.x) - Math.PI / 2;
    const ring: number[] = [];
    // Half a circle around the end, and half a one around the beginning.
    for (const [at, turn] of [
      [to, 0],
      [from, Math.PI],
    ] as const) {
      for (let corner = 0; corner <= half; corner++) {
        const angle = start + turn + (Math.PI * corner) / half;
        ring.push(at.x + radius * Math.cos(angle), at.y + radius * Math.sin(angle));
      }
    }
    return { from, to, radius, area: [ring], topOrder };
  }
}
