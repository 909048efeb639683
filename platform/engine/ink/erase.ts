import { meet } from '../boxes.ts';
import { without } from './areas.ts';
import type { Wipe } from './eraser-stroke.ts';
import { type InkRecord, ink } from './ink.ts';
import { boxOf, type Piece } from './outline.ts';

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
  const left: Piece[] = [];
  for (const piece of pieces) {
    const box = boxOf(piece);
    const reaching = wipes.filter(({ area }) => meet(boxOf(area), box)).map(({ area }) => area);
    const rest = reaching.length > 0 ? without(piece, reaching) : piece;
    if (rest.length > 0) left.push(rest);
  }
  return left.length === pieces.length && left.every((piece, at) => piece === pieces[at]) ? pieces : left;
}
