import clipper, { type IntPoint } from 'clipper-lib';
import type { Piece, Ring } from './outline.ts';

const { Clipper, ClipType, PolyFillType, PolyType } = clipper;

/** Outlines are kept to a hundredth of a unit; the clipper counts in whole numbers. */
const scale = 100;

/** What is thinner than this (units) no eye sees. */
const thinnest = 0.15;

export function without(piece: Piece, others: readonly Piece[]): Piece {
  return combine(ClipType.ctDifference, piece, others);
}

export function within(piece: Piece, others: readonly Piece[]): Piece {
  return combine(ClipType.ctIntersection, piece, others);
}

/** The open places that some pieces surround, as areas of their own. */
export function enclosedBy(pieces: readonly Piece[]): Piece[] {
  // Holes turn the other way than what they lie in.
  const holes = combine(ClipType.ctUnion, pieces.flat(), []).filter((ring) => Clipper.Area(toPath(ring)) < 0);
  return holes.map((ring) => [toRing(toPath(ring).reverse())]);
}

/** Holes are left open by the nonzero rule, because they turn the other way. */
function combine(operation: number, piece: Piece, others: readonly Piece[]): Piece {
  const clipping = new Clipper();
  clipping.AddPaths(piece.map(toPath), PolyType.ptSubject, true);
  clipping.AddPaths(
    others.flatMap((other) => other.map(toPath)),
    PolyType.ptClip,
    true,
  );
  const solution: IntPoint[][] = [];
  clipping.Execute(operation, solution, PolyFillType.pftNonZero, PolyFillType.pftNonZero);
  return solution.filter(isVisible).map(toRing);
}

function toPath(ring: Ring): IntPoint[] {
  const path: IntPoint[] = [];
  for (let at = 0; at < ring.length; at += 2) {
    path.push({ X: Math.round(ring[at]! * scale), Y: Math.round(ring[at + 1]! * scale) });
  }
  return path;
}

function toRing(path: readonly IntPoint[]): Ring {
  return path.flatMap(({ X, Y }) => [X / scale, Y / scale]);
}

/** Splinters along a cut are no ink. */
function isVisible(path: readonly IntPoint[]): boolean {
  let length = 0;
  let last = path.at(-1)!;
  for (const point of path) {
    length += Math.hypot(point.X - last.X, point.Y - last.Y);
    last = point;
  }
  return (2 * Math.abs(Clipper.Area(path))) / length > thinnest * scale;
}
