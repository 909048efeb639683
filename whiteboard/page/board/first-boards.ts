import { LineInputType, LineType, PencilHardness } from '#platform/engine';
import type { StrokeRecord } from '#platform/engine/records';

/** A line on a board of the first kind, which was kept as text. */
interface FirstStroke {
  color: string;
  points: readonly (readonly [x: number, y: number])[];
}

/** All its lines were as thick. */
const thickness = 4;
/** Nobody noted when the hand was where. */
const millisecondsBetween = 8;

/** The lines of a board of the first kind as they stand on a slide now; nothing when the file is a newer one. */
export function readFirstBoard(file: Uint8Array, slide: string): StrokeRecord[] | undefined {
  // A newer file is an archive, and begins as all archives do.
  if (file[0] === 'P'.charCodeAt(0)) return undefined;
  const { strokes } = JSON.parse(new TextDecoder().decode(file)) as { strokes: readonly FirstStroke[] };
  return strokes.map(({ color, points }, index) => ({
    kind: 'stroke',
    id: crypto.randomUUID(),
    slide,
    order: index + 1,
    samples: points.flatMap(([x, y], at) => [x, y, at * millisecondsBetween, -1]),
    lineType: LineType.Pen,
    color: toHex(color),
    thickness,
    hardness: PencilHardness.HB,
    input: LineInputType.Mouse,
  }));
}

/** The three pens had such colours; a file from elsewhere may name any. */
function toHex(color: string): string {
  return /^#[\da-f]{6}$/i.test(color) ? color.toLowerCase() : '#242424';
}
