import type { Box } from '../boxes.ts';
import type { Piece } from './outline.ts';

/** Minimum side of a square (slide units), and the maximum number of them across the line. */
const minSide = 8;
const maxSquares = 128;

/** How much the rows overlap, so that no seam between them is visible (slide units). */
const overlap = 0.5;

/**
 * Covers a long line with rows of squares, of which each joins its neighbours to one piece. Erasing from these is fast,
 * however often the line crosses itself. `samples` has four numbers for each point, of which the first two are its
 * position. `reach` is half the width of the line, and `box` contains all of it.
 */
export function roughAreaOf(samples: readonly number[], reach: number, box: Box): Piece[] {
  const side = Math.max(minSide, (box.right - box.left) / maxSquares, (box.bottom - box.top) / maxSquares);
  const columns = Math.ceil((box.right - box.left) / side);
  const rows = Math.ceil((box.bottom - box.top) / side);
  const touched = new Uint8Array(columns * rows);
  const mark = (x: number, y: number) => {
    touched[Math.floor((y - box.top) / side) * columns + Math.floor((x - box.left) / side)] = 1;
  };
  let [x0, y0] = [samples[0]!, samples[1]!];
  for (let at = 0; at < samples.length; at += 4) {
    const [x, y] = [samples[at]!, samples[at + 1]!];
    const steps = Math.ceil(Math.hypot(x - x0, y - y0) / side);
    for (let step = 1; step < steps; step++) mark(x0 + ((x - x0) * step) / steps, y0 + ((y - y0) * step) / steps);
    mark(x, y);
    [x0, y0] = [x, y];
  }
  // Mark one more square on each side, because the line may run along the edge of its own.
  const margin = Math.ceil(reach / side) + 1;
  const wide = spread(touched, rows, columns, columns, 1, margin);
  return rowsOf(spread(wide, columns, rows, 1, columns, margin), columns, side, box);
}

/** Marks the neighbours of all marked squares in one direction: `lines` rows or columns of `length` squares each. */
function spread(
  marked: Uint8Array,
  lines: number,
  length: number,
  toNextLine: number,
  toNext: number,
  margin: number,
): Uint8Array {
  const wide = new Uint8Array(marked.length);
  for (let line = 0; line < lines; line++) {
    const start = line * toNextLine;
    let end = 0;
    for (let at = 0; at < length; at++) {
      if (!marked[start + at * toNext]) continue;
      const last = Math.min(at + margin, length - 1);
      for (let each = Math.max(at - margin, end); each <= last; each++) wide[start + each * toNext] = 1;
      end = last + 1;
    }
  }
  return wide;
}

function rowsOf(marked: Uint8Array, columns: number, side: number, { left, top }: Box): Piece[] {
  const pieces: Piece[] = [];
  for (let start = 0; start < marked.length; start++) {
    if (!marked[start]) continue;
    const row = Math.floor(start / columns);
    let end = start;
    while (end < (row + 1) * columns && marked[end]) end++;
    const [x0, y0] = [left + (start - row * columns) * side, top + row * side];
    const [x1, y1] = [left + (end - row * columns) * side, y0 + side + overlap];
    pieces.push([[x0, y0, x1, y0, x1, y1, x0, y1]]);
    start = end - 1;
  }
  return pieces;
}
