import { LineInputType, LineType, PencilHardness } from '#platform/engine';
import { readProjectFile, type SavedBoard } from '#platform/engine/file';
import type { SlideRecord, StrokeRecord } from '#platform/engine/records';

/** A line on a board of the first version, which was saved as text. */
interface FirstStroke {
  color: string;
  points: readonly (readonly [x: number, y: number])[];
}

/** All lines had this thickness. */
const thickness = 4;
/** Assumed time between two points, because it wasn't recorded. */
const millisecondsBetween = 8;

/**
 * Reads a saved board. The first version saved boards as text; later ones are project files, which are ZIP archives.
 */
export async function readKeptFile(file: Blob): Promise<SavedBoard> {
  const isArchive = (await file.slice(0, 2).text()) === 'PK';
  return isArchive ? readProjectFile(file, { isOwn: true }) : readFirstBoard(await file.text());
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

/** Colours from the three pens have this form. A file from elsewhere may contain anything. */
function toHex(color: string): string {
  return /^#[\da-f]{6}$/i.test(color) ? color.toLowerCase() : '#242424';
}
