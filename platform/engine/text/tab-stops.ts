import { fonts } from './fonts.ts';
import { fontOf, isSmall, smallScale } from './letters.ts';
import type { Paragraph, RichText } from './rich-text.ts';

/** Minimum distance between two tab stops, as a multiple of the text's largest letters. */
const minDistance = 2;

/** Minimum space between two columns, as a multiple of the text's largest letters. */
const gap = 1;

/** The widths of a paragraph's cells, which tabs separate. */
type Row = readonly number[];

const known = new WeakMap<RichText, { fonts: number; rows: readonly Row[] }>();
let meter: CanvasRenderingContext2D | undefined;

/**
 * The distance between the tab stops of a text. It has room for the widest cell, so that the columns of a pasted table
 * stand below each other, unless the table would be wider than the text.
 */
export function tabDistance(text: RichText, width: number): number {
  const rows = rowsOf(text);
  if (rows.length === 0) return 0;
  const size = Math.max(...text.paragraphs.flatMap(({ runs }) => runs.map(({ look }) => look.size)));
  const widest = Math.max(0, ...rows.flatMap((row) => row.slice(0, -1)));
  const distance = Math.max(minDistance * size, widest + gap * size);
  const isFitting = rows.every((row) => (row.length - 1) * distance + row.at(-1)! <= width + 1);
  return isFitting ? distance : minDistance * size;
}

/** Only the paragraphs with tabs. */
function rowsOf(text: RichText): readonly Row[] {
  const before = known.get(text);
  if (before?.fonts === fonts.generation) return before.rows;
  const rows = text.paragraphs.filter(({ runs }) => runs.some((run) => run.text.includes('\t'))).map(cellsOf);
  known.set(text, { fonts: fonts.generation, rows });
  return rows;
}

function cellsOf({ runs }: Paragraph): Row {
  meter ??= document.createElement('canvas').getContext('2d')!;
  const cells = [0];
  for (const { text, look } of runs) {
    meter.font = fontOf(look, isSmall(look) ? smallScale : 1);
    for (const [index, part] of text.split('\t').entries()) {
      if (index > 0) cells.push(0);
      cells[cells.length - 1]! += meter.measureText(part).width;
    }
  }
  return cells;
}
