/// <reference lib="webworker" />
import type { Wipe } from '../records/index.ts';
import { connectCalls, type MessageEndpoint } from '../remote/calls.ts';
import { within } from './areas.ts';
import { boxOf, type Piece } from './outline.ts';
import type { Inked } from './remains.ts';
import { wiped } from './wipes.ts';

/** Minimum side of the squares into which large pieces are divided (slide units), and their maximum number in a row. */
const minSide = 64;
const maxSquares = 24;

/** How much the squares overlap, so that no seam between them is visible (slide units). */
const overlap = 0.5;

const calls = {
  /** Subtracts wipes from ink. Each cuts only the small pieces that it touches, however many there are. */
  async erase({ ink, wipes }: { ink: Inked; wipes: readonly Wipe[] }): Promise<Inked> {
    const { area, core } = ink;
    return wipes.reduce(wiped, { area: area.flatMap(divided), ...(core && { core: core.flatMap(divided) }) });
  },
};

export type ErasingCalls = typeof calls;

function divided(piece: Piece): Piece[] {
  const { left, top, right, bottom } = boxOf(piece);
  const side = Math.max(minSide, (right - left) / maxSquares, (bottom - top) / maxSquares);
  if (right - left <= 2 * side && bottom - top <= 2 * side) return [piece];
  const squares: Piece[] = [];
  for (let y = top; y < bottom; y += side) {
    for (let x = left; x < right; x += side) {
      const [endX, endY] = [x + side + overlap, y + side + overlap];
      const square = within(piece, [[[x, y, endX, y, endX, endY, x, endY]]]);
      if (square.length > 0) squares.push(square);
    }
  }
  return squares;
}

connectCalls(globalThis as unknown as MessageEndpoint, calls);
