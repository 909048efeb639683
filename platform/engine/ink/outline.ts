import type { Box } from '../boxes.ts';
import { circleSize, turnsSharply } from './center-line.ts';

/** A closed polygon: x, y, x, y … */
export type Ring = readonly number[];

/**
 * A piece of an inked area. All rings of all pieces of an object are filled together by the nonzero rule, so overlaps
 * count as one area.
 */
export type Piece = readonly Ring[];

const boxes = new WeakMap<Piece, Box>();

/** The bounds of a piece, cached. */
export function boxOf(piece: Piece): Box {
  const known = boxes.get(piece);
  if (known) return known;
  const box = { left: Infinity, top: Infinity, right: -Infinity, bottom: -Infinity };
  for (const ring of piece) {
    for (let at = 0; at < ring.length; at += 2) {
      const x = ring[at]!;
      const y = ring[at + 1]!;
      if (x < box.left) box.left = x;
      if (x > box.right) box.right = x;
      if (y < box.top) box.top = y;
      if (y > box.bottom) box.bottom = y;
    }
  }
  boxes.set(piece, box);
  return box;
}

/**
 * Adds the rings of a piece to a path. Fill that by the nonzero rule. Filling closes the rings by itself: `closePath`
 * would measure the whole path each time, which takes seconds for a long line.
 */
export function trace(path: CanvasPath, piece: Piece): void {
  for (const ring of piece) {
    path.moveTo(ring[0]!, ring[1]!);
    for (let at = 2; at < ring.length; at += 2) path.lineTo(ring[at]!, ring[at + 1]!);
  }
}

interface Touching {
  leftX: number;
  leftY: number;
  rightX: number;
  rightY: number;
}

/** Maximum number of circles in a piece: small enough to repaint or erase it without touching the rest. */
export const circlesInPiece = 24;

/** Maximum distance between a circle and the polygon that approximates it. */
const flatness = 0.03;

/** The area swept by a series of circles, from one index to another. `radiusAt` returns the radius of a circle. */
export function sweep(
  circles: readonly number[],
  first: number,
  last: number,
  radiusAt: (circle: number) => number,
  ends: { start: boolean; end: boolean },
): Piece {
  const rings: Ring[] = [];
  let left: number[] = [];
  let right: number[] = [];
  const finish = () => {
    if (left.length > 2) rings.push(closed(left, right));
    left = [];
    right = [];
  };
  if (ends.start || first === last) rings.push(disc(circles, first, radiusAt(first)));

  /** Where the outline touches a circle on the way to its neighbour, straight to that if the line has a corner here. */
  const touch = (circle: number, neighbour: number) =>
    isCorner(circles, circle)
      ? touchingBetween(circles, Math.min(circle, neighbour), Math.max(circle, neighbour), circle, radiusAt)
      : touching(circles, circle, radiusAt);

  let from = touch(first, first + 1);
  for (let circle = first; circle < last; circle++) {
    const next = circle + 1;
    const to = touch(next, circle);
    const dx = circles[next * circleSize]! - circles[circle * circleSize]!;
    const dy = circles[next * circleSize + 1]! - circles[circle * circleSize + 1]!;
    const square = dx * dx + dy * dy;
    // Both sides must run forwards. Where the curve is tighter than the brush is wide, the inner one doesn't.
    const leftRun = square + (to.leftX - from.leftX) * dx + (to.leftY - from.leftY) * dy;
    const rightRun = square + (to.rightX - from.rightX) * dx + (to.rightY - from.rightY) * dy;
    if (leftRun > 0.05 * square && rightRun > 0.05 * square) {
      if (left.length === 0) addSides(left, right, circles, circle, from);
      addSides(left, right, circles, next, to);
    } else {
      finish();
      const length = Math.sqrt(square) || 1;
      const growth = (radiusAt(next) - radiusAt(circle)) / length;
      addSides(left, right, circles, circle, touchingAlong(dx / length, dy / length, growth, radiusAt(circle)));
      addSides(left, right, circles, next, touchingAlong(dx / length, dy / length, growth, radiusAt(next)));
      finish();
      rings.push(disc(circles, circle, radiusAt(circle)), disc(circles, next, radiusAt(next)));
    }
    from = to;
    if (!isCorner(circles, next)) continue;
    finish();
    rings.push(disc(circles, next, radiusAt(next)));
    from = touch(next, next + 1);
  }
  finish();
  if (ends.end && last > first) rings.push(disc(circles, last, radiusAt(last)));
  return rings;
}

/**
 * Where the outline touches a circle, relative to its centre: perpendicular to the line, but turned a little if the
 * circles grow or shrink.
 */
function touching(circles: readonly number[], circle: number, radiusAt: (circle: number) => number): Touching {
  const before = Math.max(circle - 1, 0);
  const after = Math.min(circle + 1, circles.length / circleSize - 1);
  return touchingBetween(circles, before, after, circle, radiusAt);
}

/** The same where the line runs in the direction from one circle to another. */
function touchingBetween(
  circles: readonly number[],
  before: number,
  after: number,
  circle: number,
  radiusAt: (circle: number) => number,
): Touching {
  const dx = circles[after * circleSize]! - circles[before * circleSize]!;
  const dy = circles[after * circleSize + 1]! - circles[before * circleSize + 1]!;
  const length = Math.hypot(dx, dy) || 1;
  return touchingAlong(dx / length, dy / length, (radiusAt(after) - radiusAt(before)) / length, radiusAt(circle));
}

function isCorner(circles: readonly number[], circle: number): boolean {
  const at = circle * circleSize;
  if (circle === 0 || at + circleSize >= circles.length) return false;
  const [x, y] = [circles[at]!, circles[at + 1]!];
  const [beforeX, beforeY] = [x - circles[at - circleSize]!, y - circles[at - circleSize + 1]!];
  return turnsSharply(beforeX, beforeY, circles[at + circleSize]! - x, circles[at + circleSize + 1]! - y);
}

function touchingAlong(dx: number, dy: number, growth: number, radius: number): Touching {
  const sin = Math.max(-0.9, Math.min(growth, 0.9));
  const cos = Math.sqrt(1 - sin * sin);
  return {
    leftX: radius * (-dy * cos - dx * sin),
    leftY: radius * (dx * cos - dy * sin),
    rightX: radius * (dy * cos - dx * sin),
    rightY: radius * (-dx * cos - dy * sin),
  };
}

function addSides(left: number[], right: number[], circles: readonly number[], circle: number, at: Touching): void {
  const x = circles[circle * circleSize]!;
  const y = circles[circle * circleSize + 1]!;
  left.push(rounded(x + at.leftX), rounded(y + at.leftY));
  right.push(rounded(x + at.rightX), rounded(y + at.rightY));
}

/**
 * Joins both sides into a ring: along the right one and back along the left one, so that all rings run in the same
 * direction.
 */
function closed(left: readonly number[], right: number[]): Ring {
  const ring = right;
  for (let at = left.length - 2; at >= 0; at -= 2) ring.push(left[at]!, left[at + 1]!);
  return ring;
}

function disc(circles: readonly number[], circle: number, radius: number): Ring {
  const x = circles[circle * circleSize]!;
  const y = circles[circle * circleSize + 1]!;
  const corners = Math.max(8, Math.ceil(Math.PI / Math.acos(1 - Math.min(flatness / radius, 0.5))));
  const ring: number[] = [];
  for (let corner = 0; corner < corners; corner++) {
    const angle = (2 * Math.PI * corner) / corners;
    ring.push(rounded(x + radius * Math.cos(angle)), rounded(y + radius * Math.sin(angle)));
  }
  return ring;
}

/** Rounds to hundredths of a unit: finer than any screen, and it keeps records short. */
function rounded(value: number): number {
  return Math.round(value * 100) / 100;
}
