import { type Box, meet, unite } from '../boxes.ts';
import { colorToHex, type EngineColor } from '../color.ts';
import { LineType, type PencilHardness } from '../vocabulary.ts';
import { graphite, highlighterAlpha } from './brushes.ts';
import type { Grain } from './grain.ts';
import { boxOf, type Piece, trace } from './outline.ts';

/** What ink looks like, whatever its shape. */
export interface InkLook {
  lineType: LineType;
  /** "#rrggbb". */
  color: string;
  /** From 0 to 1. */
  opacity: number;
  hardness: PencilHardness;
}

/** A finished stroke, or what an eraser has left of it. */
export interface InkRecord extends InkLook {
  kind: 'ink';
  id: string;
  /** Objects lie over one another in this order. */
  order: number;
  area: readonly Piece[];
  /** The dense middle of a pencil's line. */
  core?: readonly Piece[];
}

export function inkLook(color: EngineColor, lineType: LineType, hardness: PencilHardness): InkLook {
  return { lineType, color: colorToHex({ ...color, alpha: 255 }), opacity: color.alpha / 255, hardness };
}

export interface InkPaths {
  area: Path2D;
  core?: Path2D;
}

/** Ink as one kind of object on a slide. */
export const ink = {
  boundsOf(record: InkRecord): Box {
    const known = bounds.get(record.area);
    if (known) return known;
    const box = record.area.map(boxOf).reduce(unite);
    bounds.set(record.area, box);
    return box;
  },

  /** Where two states of an object differ, or all of the one there is: pieces that stayed are the same arrays. */
  *differences(before: InkRecord | undefined, after: InkRecord | undefined): Generator<Box> {
    const kept = new Set(before && after ? after.area : undefined);
    for (const piece of before?.area ?? []) if (!kept.delete(piece)) yield boxOf(piece);
    for (const piece of before ? kept : (after?.area ?? [])) yield boxOf(piece);
  },

  draw(context: CanvasRenderingContext2D, record: InkRecord, grain: Grain): void {
    let known = paths.get(record.area);
    if (!known) {
      known = { area: pathOf(record.area), core: record.core && pathOf(record.core) };
      paths.set(record.area, known);
    }
    paintInk(context, record, known, grain);
  },
};

const bounds = new WeakMap<readonly Piece[], Box>();
const paths = new WeakMap<readonly Piece[], InkPaths>();

/** One path of the pieces that reach into a box, or of all. */
export function pathOf(pieces: Iterable<Piece>, within?: Box): Path2D {
  const path = new Path2D();
  for (const piece of pieces) if (!within || meet(boxOf(piece), within)) trace(path, piece);
  return path;
}

/** Paints in slide units. A stroke that crosses itself is even, because its pieces are filled as one path. */
export function paintInk(
  context: CanvasRenderingContext2D,
  look: InkLook,
  { area, core }: InkPaths,
  grain: Grain,
): void {
  const { lineType, color, opacity, hardness } = look;
  context.globalAlpha = opacity;
  if (lineType === LineType.Pencil) {
    const { edge, core: middle } = graphite[hardness];
    context.fillStyle = grain.tint(context, color, edge);
    context.fill(area);
    context.fillStyle = grain.tint(context, color, middle);
    if (core) context.fill(core);
  } else if (lineType === LineType.Highlighter) {
    context.globalAlpha = opacity * highlighterAlpha;
    // What lies below shines through: dark ink stays as dark as it was.
    context.globalCompositeOperation = 'multiply';
    context.fillStyle = color;
    context.fill(area);
    context.globalCompositeOperation = 'source-over';
  } else {
    context.fillStyle = color;
    context.fill(area);
  }
  context.globalAlpha = 1;
}
