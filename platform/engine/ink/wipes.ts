import type { Point } from '#common';
import type { CutWipe, SweptWipe, Transform, Wipe } from '../records/index.ts';
import { transformPoint } from '../transform.ts';
import { within } from './areas.ts';
import { subtract } from './erase.ts';
import type { Piece, Ring } from './outline.ts';
import type { Inked } from './remains.ts';

/** A segment of an eraser's path, or the whole area of a cut. */
export interface Stretch {
  readonly from: Point;
  readonly to: Point;
  readonly radius: number;
  readonly area: Piece;
}

/** Maximum distance between the edge of a wipe and a true circle. */
const flatness = 0.1;

const known = new WeakMap<Wipe, readonly Stretch[]>();

/** The area that a wipe removes, in the units of its object. */
function stretchesOf(wipe: Wipe): readonly Stretch[] {
  let stretches = known.get(wipe);
  if (!stretches) {
    stretches = isCut(wipe) ? [encircled(wipe)] : swept(wipe);
    known.set(wipe, stretches);
  }
  return stretches;
}

/** The ink that remains after one more wipe. */
export function wiped({ area, core }: Inked, wipe: Wipe): Inked {
  const stretches = stretchesOf(wipe);
  const take = (pieces: readonly Piece[]): readonly Piece[] =>
    isCut(wipe) && wipe.isOutside
      ? pieces.map((piece) => within(piece, [stretches[0]!.area])).filter((piece) => piece.length > 0)
      : subtract(pieces, stretches);
  return { area: take(area), ...(core && { core: take(core) }) };
}

export function isCut(wipe: Wipe): wipe is CutWipe {
  return 'outline' in wipe;
}

function swept({ way, radius, transform }: SweptWipe): Stretch[] {
  const places = Array.from({ length: way.length / 2 }, (_, at) => ({ x: way[2 * at]!, y: way[2 * at + 1]! }));
  const pairs = places.length === 1 ? places : places.slice(1);
  return pairs.map((to, at) => {
    const stretch = capsule(places[at]!, to, radius);
    return transform ? stretchThrough(transform, stretch) : stretch;
  });
}

export function stretchThrough(transform: Transform, { from, to, radius, area }: Stretch): Stretch {
  const [a, b, c, d] = transform;
  return {
    from: transformPoint(transform, from),
    to: transformPoint(transform, to),
    radius: radius * Math.max(Math.hypot(a, b), Math.hypot(c, d)),
    area: area.map((ring) => ringThrough(transform, ring)),
  };
}

function encircled({ outline, transform }: CutWipe): Stretch {
  const ring = transform ? ringThrough(transform, outline) : outline;
  const from = { x: ring[0]!, y: ring[1]! };
  // An infinite radius skips the distance check. A cut is a single area, so that costs little.
  return { from, to: from, radius: Number.POSITIVE_INFINITY, area: [ring] };
}

export function capsule(from: Point, to: Point, radius: number): Stretch {
  const half = Math.max(4, Math.ceil(Math.PI / 2 / Math.acos(1 - Math.min(flatness / radius, 0.5))));
  const start = Math.atan2(to.y - from.y, to.x - from.x) - Math.PI / 2;
  const ring: number[] = [];
  // A half circle around each end.
  for (const [at, turn] of [
    [to, 0],
    [from, Math.PI],
  ] as const) {
    for (let corner = 0; corner <= half; corner++) {
      const angle = start + turn + (Math.PI * corner) / half;
      ring.push(at.x + radius * Math.cos(angle), at.y + radius * Math.sin(angle));
    }
  }
  return { from, to, radius, area: [ring] };
}

function ringThrough([a, b, c, d, e, f]: Transform, ring: Ring): Ring {
  const moved: number[] = [];
  for (let at = 0; at < ring.length; at += 2) {
    const x = ring[at]!;
    const y = ring[at + 1]!;
    moved.push(a * x + c * y + e, b * x + d * y + f);
  }
  // Mirroring reverses the direction of a ring, which would make it a hole.
  return a * d - b * c < 0 ? reversed(moved) : moved;
}

function reversed(ring: Ring): Ring {
  const turned: number[] = [];
  for (let at = ring.length - 2; at >= 0; at -= 2) turned.push(ring[at]!, ring[at + 1]!);
  return turned;
}
