import type { Entries, Wipe } from '../records/index.ts';
import { within } from './areas.ts';
import { subtract } from './erase.ts';
import type { Piece } from './outline.ts';
import { isCut, stretchesOf } from './wipes.ts';

/** An inked area, in pieces small enough to be repainted and erased separately. */
export interface Inked {
  readonly area: readonly Piece[];
  /** The dense middle of a pencil's line. */
  readonly core?: readonly Piece[];
}

interface Known {
  readonly wipes: readonly Wipe[];
  readonly remains: Inked;
}

const known = new WeakMap<Inked, Known>();

/** The ink that remains after some wipes. Cached, so that only new wipes are computed. */
export function remainsOf(whole: Inked, wipes: Entries<Wipe> | undefined): Inked {
  const all = wipes ? Object.values(wipes) : [];
  if (all.length === 0) return whole;
  const last = known.get(whole);
  const isContinued = last?.wipes.every((wipe) => all.includes(wipe)) ?? false;
  if (last && isContinued && last.wipes.length === all.length) return last.remains;
  let remains = isContinued ? last!.remains : whole;
  for (const wipe of all) if (!isContinued || !last!.wipes.includes(wipe)) remains = wiped(remains, wipe);
  known.set(whole, { wipes: all, remains });
  return remains;
}

/** Caches what an eraser has already computed during its drag, so that nothing is left to compute at its end. */
export function cacheRemains(whole: Inked, wipes: readonly Wipe[], remains: Inked): void {
  known.set(whole, { wipes, remains });
}

function wiped({ area, core }: Inked, wipe: Wipe): Inked {
  const stretches = stretchesOf(wipe);
  const take = (pieces: readonly Piece[]): readonly Piece[] =>
    isCut(wipe) && wipe.isOutside
      ? pieces.map((piece) => within(piece, [stretches[0]!.area])).filter((piece) => piece.length > 0)
      : subtract(pieces, stretches);
  return { area: take(area), ...(core && { core: take(core) }) };
}
