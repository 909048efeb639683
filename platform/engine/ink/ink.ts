import { type Box, boxesOverlap } from '../boxes.ts';
import { colorToHex, type EngineColor } from '../color.ts';
import { pathFrom } from '../paths.ts';
import { LineType, type PencilHardness } from '../vocabulary.ts';
import { graphite, highlighterAlpha } from './brushes.ts';
import type { Grain } from './grain.ts';
import { boxOf, type Piece, trace } from './outline.ts';
import type { Inked } from './remains.ts';

/** The look of ink, without its shape. */
export interface InkLook {
  readonly lineType: LineType;
  /** "#rrggbb". */
  readonly color: string;
  /** From 0 to 1; omitted if 1. */
  readonly alpha?: number;
  readonly hardness: PencilHardness;
}

export function inkLook(color: EngineColor, lineType: LineType, hardness: PencilHardness): InkLook {
  const alpha = color.alpha / 255;
  return { lineType, color: colorToHex({ ...color, alpha: 255 }), ...(alpha < 1 && { alpha }), hardness };
}

export interface InkPaths {
  area: Path2D;
  core?: Path2D;
}

const paths = new WeakMap<Inked, InkPaths>();

/** The paths of a final outline, cached. */
export function pathsOf(inked: Inked): InkPaths {
  let known = paths.get(inked);
  if (!known) {
    known = { area: pathFrom(inked.area), core: inked.core && pathFrom(inked.core) };
    paths.set(inked, known);
  }
  return known;
}

/** Combines pieces into one path: all, or only those that touch a box. */
export function pathOf(pieces: Iterable<Piece>, within?: Box): Path2D {
  const path = new Path2D();
  for (const piece of pieces) if (!within || boxesOverlap(boxOf(piece), within)) trace(path, piece);
  return path;
}

/**
 * Paints ink with the context's current alpha. A stroke that crosses itself doesn't get darker there, because all its
 * pieces are filled as one path.
 */
export function paintInk(
  context: CanvasRenderingContext2D,
  { lineType, color, hardness }: InkLook,
  { area, core }: InkPaths,
  grain: Grain,
): void {
  if (lineType === LineType.Pencil) {
    const { edge, core: middle } = graphite[hardness];
    context.fillStyle = grain.tint(context, color, edge);
    context.fill(area);
    context.fillStyle = grain.tint(context, color, middle);
    if (core) context.fill(core);
  } else if (lineType === LineType.Highlighter) {
    const alpha = context.globalAlpha;
    context.globalAlpha = alpha * highlighterAlpha;
    // `multiply` keeps dark ink below the highlighter dark.
    context.globalCompositeOperation = 'multiply';
    context.fillStyle = color;
    context.fill(area);
    context.globalCompositeOperation = 'source-over';
    context.globalAlpha = alpha;
  } else {
    context.fillStyle = color;
    context.fill(area);
  }
}
