import type { Point } from '#common';
import { meet } from '../boxes.ts';
import { without } from './areas.ts';
import type { Wipe } from './eraser-stroke.ts';
import { type InkRecord, ink } from './ink.ts';
import { boxOf, type Piece, type Ring } from './outline.ts';

/** Wipes are taken off in so small lots: each leaves less for the next, and together they would cross one another. */
const lot = 4;

/**
 * What an eraser leaves of some ink: the same record when it missed it, nothing when no visible ink is left. Pieces that
 * it didn't reach stay the same arrays.
 */
export function erase(record: InkRecord, wipes: readonly Wipe[]): InkRecord | undefined {
  const box = ink.boundsOf(record);
  const reaching = wipes.filter(({ area, topOrder }) => topOrder >= record.order && meet(boxOf(area), box));
  if (reaching.length === 0) return record;
  const area = subtract(record.area, reaching);
  if (area === record.area) return record;
  if (area.length === 0) return;
  return { ...record, area, ...(record.core && { core: subtract(record.core, reaching) }) };
}

function subtract(pieces: readonly Piece[], wipes: readonly Wipe[]): readonly Piece[] {
  const left = pieces.map((piece) => wiped(piece, wipes)).filter((piece) => piece.length > 0);
  return left.length === pieces.length && left.every((piece, at) => piece === pieces[at]) ? pieces : left;
}

function wiped(piece: Piece, wipes: readonly Wipe[]): Piece {
  let left = piece;
  let waiting: Piece[] = [];
  for (const wipe of wipes) {
    if (left.length === 0) return left;
    if (meet(boxOf(wipe.area), boxOf(left)) && reaches(wipe, left)) waiting.push(wipe.area);
    if (waiting.length < lot) continue;
    left = without(left, waiting);
    waiting = [];
  }
  return waiting.length > 0 ? without(left, waiting) : left;
}

/** Whether a wipe comes as near to an edge as it is wide, or lies wholly in the ink. */
function reaches({ from, to, radius }: Wipe, piece: Piece): boolean {
  return piece.some((ring) => isNear(ring, from, to, radius) || contains(ring, from));
}

function isNear(ring: Ring, from: Point, to: Point, radius: number): boolean {
  const near = radius * radius;
  let x0 = ring.at(-2)!;
  let y0 = ring.at(-1)!;
  for (let at = 0; at < ring.length; at += 2) {
    const x1 = ring[at]!;
    const y1 = ring[at + 1]!;
    if (
      squareTo(x0, y0, from.x, from.y, to.x, to.y) < near ||
      squareTo(from.x, from.y, x0, y0, x1, y1) < near ||
      squareTo(to.x, to.y, x0, y0, x1, y1) < near ||
      cross(x0, y0, x1, y1, from, to)
    ) {
      return true;
    }
    x0 = x1;
    y0 = y1;
  }
  return false;
}

/** The square of the distance from a point to a stretch. */
function squareTo(x: number, y: number, x0: number, y0: number, x1: number, y1: number): number {
  const dx = x1 - x0;
  const dy = y1 - y0;
  const length = dx * dx + dy * dy;
  const share = length > 0 ? Math.max(0, Math.min(((x - x0) * dx + (y - y0) * dy) / length, 1)) : 0;
  return (x - x0 - share * dx) ** 2 + (y - y0 - share * dy) ** 2;
}

function cross(x0: number, y0: number, x1: number, y1: number, from: Point, to: Point): boolean {
  const side = (x: number, y: number) => (x1 - x0) * (y - y0) - (y1 - y0) * (x - x0);
  const other = (x: number, y: number) => (to.x - from.x) * (y - from.y) - (to.y - from.y) * (x - from.x);
  return side(from.x, from.y) * side(to.x, to.y) < 0 && other(x0, y0) * other(x1, y1) < 0;
}

function contains(ring: Ring, { x, y }: Point): boolean {
  let isInside = false;
  let x0 = ring.at(-2)!;
  let y0 = ring.at(-1)!;
  for (let at = 0; at < ring.length; at += 2) {
    const x1 = ring[at]!;
    const y1 = ring[at + 1]!;
    if (y0 > y !== y1 > y && x < x0 + ((y - y0) / (y1 - y0)) * (x1 - x0)) isInside = !isInside;
    x0 = x1;
    y0 = y1;
  }
  return isInside;
}
