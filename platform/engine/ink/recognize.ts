import type { Point } from '#common';
import type { Transform } from '../records/index.ts';
import { boxAround, identity, inverse, move, multiply, rotate, rounded, transformPoint } from '../transform.ts';
import { ShapeType } from '../vocabulary.ts';

/** A shape that was recognized in a drawing. */
export interface DrawnShape {
  readonly shapeType: ShapeType;
  readonly transform: Transform;
  readonly width: number;
  readonly height: number;
  readonly points?: readonly number[];
}

/** Smaller drawings are letters and dots (diagonal in slide units). */
const minSize = 60;
/** Maximum distance from an ideal line or side, as a share of the drawing's size. */
const stray = 0.06;
/** Maximum gap between the ends of a closed line, as a share of its length. */
const maxGap = 0.12;
/** A shape that is rotated by less than this is made upright (radians). */
const upright = 0.14;

/**
 * Recognizes a line, ellipse, rectangle or triangle that was drawn in one stroke. Returns undefined for anything else.
 */
export function recognize(samples: readonly number[]): DrawnShape | undefined {
  const way = placesOf(samples);
  const { left, top, right, bottom } = boxAround(way);
  const size = Math.hypot(right - left, bottom - top);
  if (way.length < 2 || size < minSize) return;
  const [first, last] = [way[0]!, way.at(-1)!];
  const length = way.reduce((sum, place, at) => sum + (at === 0 ? 0 : distance(way[at - 1]!, place)), 0);
  const chord = distance(first, last);
  if (length < 1.1 * chord)
    return farthest(way, first, last).far < (stray / 2) * chord ? lineOf(first, last) : undefined;
  if (chord > maxGap * length) return;
  if (isEllipse(way, length)) return ellipseOf(way);
  const corners = cornersOf(way, size);
  if (corners.length === 3) return triangleOf(corners);
  return corners.length === 4 ? rectangleOf(corners) : undefined;
}

function placesOf(samples: readonly number[]): Point[] {
  return Array.from({ length: samples.length / 4 }, (_, at) => ({ x: samples[4 * at]!, y: samples[4 * at + 1]! }));
}

/** A line runs from one corner of its box to the opposite one, so the box may be mirrored. */
function lineOf(from: Point, to: Point): DrawnShape {
  const [width, height] = [Math.abs(to.x - from.x), Math.abs(to.y - from.y)];
  const isLevel = height < upright * width;
  const isPlumb = width < upright * height;
  return {
    shapeType: ShapeType.Line,
    transform: rounded([to.x < from.x ? -1 : 1, 0, 0, to.y < from.y ? -1 : 1, from.x, from.y]),
    width: isPlumb ? 0 : Math.round(width),
    height: isLevel ? 0 : Math.round(height),
  };
}

/** Whether a path runs once around the ellipse in its bounding box, close to it everywhere. */
function isEllipse(way: readonly Point[], length: number): boolean {
  const { left, top, right, bottom } = boxAround(way);
  const [radiusX, radiusY] = [(right - left) / 2, (bottom - top) / 2];
  if (Math.min(radiusX, radiusY) < 0.15 * Math.max(radiusX, radiusY)) return false;
  const around = Math.PI * Math.sqrt(2 * (radiusX ** 2 + radiusY ** 2));
  const isNear = ({ x, y }: Point) =>
    Math.abs(Math.hypot((x - left) / radiusX - 1, (y - top) / radiusY - 1) - 1) < 0.17;
  return length > 0.8 * around && length < 1.25 * around && way.every(isNear);
}

/** Returns an ellipse, or a circle if it is almost one. */
function ellipseOf(way: readonly Point[]): DrawnShape {
  const { left, top, right, bottom } = boxAround(way);
  let [width, height] = [right - left, bottom - top];
  if (Math.abs(width - height) < 0.15 * Math.max(width, height)) width = height = (width + height) / 2;
  const corner = move((left + right - width) / 2, (top + bottom - height) / 2);
  return {
    shapeType: ShapeType.Ellipse,
    transform: rounded(corner),
    width: Math.round(width),
    height: Math.round(height),
  };
}

/** The corners of a closed line, independent of where it was begun. */
function cornersOf(way: readonly Point[], size: number): Point[] {
  const middle = { x: 0, y: 0 };
  for (const { x, y } of way) {
    middle.x += x / way.length;
    middle.y += y / way.length;
  }
  const start = indexOfLargest(way.map((place) => distance(place, middle)));
  const ring = [...way.slice(start), ...way.slice(0, start + 1)];
  const half = indexOfLargest(ring.map((place) => distance(place, ring[0]!)));
  const found = [...simplified(ring.slice(0, half + 1), stray * size), ...simplified(ring.slice(half), stray * size)];
  // A corner where the ends of the line meet may be found twice.
  const corners = found.filter((place, at) => distance(place, found.at(at - 1)!) > 2 * stray * size);
  return corners.filter((place, at) => {
    const [before, after] = [corners.at(at - 1)!, corners[(at + 1) % corners.length]!];
    return farthest([place], before, after).far > stray * size;
  });
}

/** The points where a line bends, without its last one. */
function simplified(way: readonly Point[], tolerance: number): Point[] {
  const { far, at } = farthest(way, way[0]!, way.at(-1)!);
  if (far <= tolerance) return [way[0]!];
  return [...simplified(way.slice(0, at + 1), tolerance), ...simplified(way.slice(at), tolerance)];
}

function triangleOf(corners: readonly Point[]): DrawnShape {
  const { left, top, right, bottom } = boxAround(corners);
  return {
    shapeType: ShapeType.Freeform,
    transform: rounded(move(left, top)),
    width: Math.round(right - left),
    height: Math.round(bottom - top),
    points: corners.flatMap(({ x, y }) => [Math.round(x - left), Math.round(y - top)]),
  };
}

/** Undefined if the corners aren't right angles. */
function rectangleOf(corners: readonly Point[]): DrawnShape | undefined {
  const sides = corners.map((from, at) => {
    const to = corners[(at + 1) % 4]!;
    return { x: to.x - from.x, y: to.y - from.y };
  });
  const isSquare = sides.every((side, at) => {
    const next = sides[(at + 1) % 4]!;
    return Math.abs(side.x * next.x + side.y * next.y) < 0.27 * Math.hypot(side.x, side.y) * Math.hypot(next.x, next.y);
  });
  if (!isSquare) return;
  // Two opposite sides give the most accurate direction. A quarter turn makes no difference for a rectangle.
  const angle = Math.atan2(sides[0]!.y - sides[2]!.y, sides[0]!.x - sides[2]!.x);
  const turn = angle - (Math.PI / 2) * Math.round(angle / (Math.PI / 2));
  const turned = Math.abs(turn) < upright ? identity : rotate(turn);
  const own = corners.map((corner) => transformPoint(inverse(turned), corner));
  const [xs, ys] = [own.map(({ x }) => x), own.map(({ y }) => y)].map((values) => values.sort((one, two) => one - two));
  const [left, right] = [(xs![0]! + xs![1]!) / 2, (xs![2]! + xs![3]!) / 2];
  const [top, bottom] = [(ys![0]! + ys![1]!) / 2, (ys![2]! + ys![3]!) / 2];
  return {
    shapeType: ShapeType.Rect,
    transform: rounded(multiply(turned, move(left, top))),
    width: Math.round(right - left),
    height: Math.round(bottom - top),
  };
}

/** The point that is farthest from the straight line between two others. */
function farthest(way: readonly Point[], from: Point, to: Point): { far: number; at: number } {
  const length = distance(from, to) || 1e-9;
  const [x, y] = [(to.x - from.x) / length, (to.y - from.y) / length];
  const distances = way.map((place) => Math.abs((place.x - from.x) * y - (place.y - from.y) * x));
  const at = indexOfLargest(distances);
  return { far: distances[at]!, at };
}

function indexOfLargest(values: readonly number[]): number {
  return values.reduce((best, value, at) => (value > values[best]! ? at : best), 0);
}

function distance(one: Point, other: Point): number {
  return Math.hypot(one.x - other.x, one.y - other.y);
}
