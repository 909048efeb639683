import clipper, { type IntPoint } from 'clipper-lib';
import type { Piece, Ring } from './outline.ts';

const { Clipper, ClipType, PolyFillType, PolyType } = clipper;

/** Outlines have a precision of a hundredth of a unit; the clipper needs integers. */
const scale = 100;

/** Anything thinner than this is invisible, and dropped (slide units). */
const minThickness = 0.15;

export function without(piece: Piece, others: readonly Piece[]): Piece {
  return combine(ClipType.ctDifference, piece, others);
}

export function within(piece: Piece, others: readonly Piece[]): Piece {
  return combine(ClipType.ctIntersection, piece, others);
}

/** The areas that some pieces enclose. */
export function enclosedBy(pieces: readonly Piece[]): Piece[] {
  // Holes run in the opposite direction to the ring around them.
  const holes = combine(ClipType.ctUnion, pieces.flat(), []).filter((ring) => Clipper.Area(toPath(ring)) < 0);
  return holes.map((ring) => [toRing(toPath(ring).reverse())]);
}

/** Holes stay open with the nonzero rule, because they run in the opposite direction. */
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

/** Clipping leaves thin splinters along a cut, which aren't ink. */
function isVisible(path: readonly IntPoint[]): boolean {
  let length = 0;
  let last = path.at(-1)!;
  for (const point of path) {
    length += Math.hypot(point.X - last.X, point.Y - last.Y);
    last = point;
  }
  return (2 * Math.abs(Clipper.Area(path))) / length > minThickness * scale;
}
