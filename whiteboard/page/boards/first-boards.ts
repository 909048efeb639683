import { LineInputType, LineType, PencilHardness } from '#platform/engine';
import { readProjectFile, type SavedBoard } from '#platform/engine/file';
import type { SlideRecord, StrokeRecord } from '#platform/engine/records';

/** A line on a board of the first kind, which was kept as text. */
interface FirstStroke {
  color: string;
  points: readonly (readonly [x: number, y: number])[];
}

/** All its lines were as thick. */
const thickness = 4;
/** Nobody noted when the hand was where. */
const millisecondsBetween = 8;

/** Boards were kept as text before they were project files, which begin as all archives do. */
export async function readKeptFile(file: Blob): Promise<SavedBoard> {
  const isArchive = (await file.slice(0, 2).text()) === 'PK';
  return isArchive ? readProjectFile(file) : readFirstBoard(await file.text());
}

function readFirstBoard(text: string): SavedBoard {
  const { strokes } = JSON.parse(text) as { strokes: readonly FirstStroke[] };
  const slide: SlideRecord = { kind: 'slide', id: crypto.randomUUID(), order: 0 };
  const lines = strokes.map(
    ({ color, points }, index): StrokeRecord => ({
      kind: 'stroke',
      id: crypto.randomUUID(),
      slide: slide.id,
      order: index + 1,
      samples: points.flatMap(([x, y], at) => [x, y, at * millisecondsBetween, -1]),
      lineType: LineType.Pen,
      color: toHex(color),
      thickness,
      hardness: PencilHardness.HB,
      input: LineInputType.Mouse,
    }),
  );
  return { records: [slide, ...lines], unknown: [], files: new Map() };
}

/** The three pens had such colours; a file from elsewhere may name any. */
function toHex(color: string): string {
  return /^#[\da-f]{6}$/i.test(color) ? color.toLowerCase() : '#242424';
}
