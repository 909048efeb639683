import type { Point } from '#common';

export interface Extents {
  xMin: number;
  xMax: number;
  yMin: number;
  yMax: number;
}

export interface Bounds {
  width: number;
  height: number;
  topLeft: Point;
  bottomRight: Point;
  extents: Extents;
  center: Point;
}

export function extents(points: readonly Point[]): Extents {
  const first = points[0];
  if (!first) return { xMin: 0, xMax: 0, yMin: 0, yMax: 0 };
  const result = { xMin: first.x, xMax: first.x, yMin: first.y, yMax: first.y };
  for (const { x, y } of points) {
    if (x < result.xMin) result.xMin = x;
    if (x > result.xMax) result.xMax = x;
    if (y < result.yMin) result.yMin = y;
    if (y > result.yMax) result.yMax = y;
  }
  return result;
}

/** The middle of the bounding box, not the average of the points. */
export function center(points: readonly Point[]): Point {
  return middle(extents(points));
}

export function bounds(points: readonly Point[]): Bounds {
  const box = extents(points);
  return {
    width: box.xMax - box.xMin,
    height: box.yMax - box.yMin,
    topLeft: { x: box.xMin, y: box.yMin },
    bottomRight: { x: box.xMax, y: box.yMax },
    extents: box,
    center: middle(box),
  };
}

export function distanceBetween(from: Point, to: Point | undefined): number {
  return to ? Math.hypot(to.x - from.x, to.y - from.y) : 0;
}

/** Returns the offset from the second point to the first. Zero if there is no second point. */
export function difference(point: Point, from: Point | undefined): Point {
  return from ? { x: point.x - from.x, y: point.y - from.y } : { x: 0, y: 0 };
}

/** Returns the direction from the first point to the second (radians). */
export function angleBetween(from: Point, to: Point | undefined): number {
  return to ? Math.atan2(to.y - from.y, to.x - from.x) : 0;
}

export function getPrimaryAndSecondaryPoints(points: readonly Point[]): { primary: Point; secondary?: Point } {
  return { primary: points[0] ?? { x: 0, y: 0 }, secondary: points[1] };
}

function middle({ xMin, xMax, yMin, yMax }: Extents): Point {
  return { x: (xMin + xMax) / 2, y: (yMin + yMax) / 2 };
}
