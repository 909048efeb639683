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

/** `multiply` keeps dark ink below the highlighter dark. */
export function blendingOf({ lineType }: Pick<InkLook, 'lineType'>): GlobalCompositeOperation {
  return lineType === LineType.Highlighter ? 'multiply' : 'source-over';
}

/**
 * Paints ink with the context's current alpha and its current fill style. `fill` fills the whole area of the line, or
 * the dense middle of a pencil's, as one: a stroke that crosses itself doesn't get darker there.
 */
export function paintInk(
  context: CanvasRenderingContext2D,
  look: InkLook,
  grain: Grain,
  fill: (layer: keyof Inked) => void,
): void {
  const { lineType, color, hardness } = look;
  if (lineType === LineType.Pencil) {
    const { edge, core } = graphite[hardness];
    context.fillStyle = grain.tint(context, color, edge);
    fill('area');
    context.fillStyle = grain.tint(context, color, core);
    fill('core');
  } else if (lineType === LineType.Highlighter) {
    const alpha = context.globalAlpha;
    context.globalAlpha = alpha * highlighterAlpha;
    context.globalCompositeOperation = blendingOf(look);
    context.fillStyle = color;
    fill('area');
    context.globalCompositeOperation = 'source-over';
    context.globalAlpha = alpha;
  } else {
    context.fillStyle = color;
    fill('area');
  }
}

/**
 * Fills thousands of pieces as one area. Filled one by one they take a fraction of the time that one path of them all
 * takes. Only for workers, whose context is moved and scaled but not turned.
 */
export function fillPieces(context: CanvasRenderingContext2D, pieces: readonly Piece[]): void {
  const { width, height } = context.canvas;
  const layer = new OffscreenCanvas(width, height).getContext('2d', { willReadFrequently: true })!;
  const transform = context.getTransform();
  layer.setTransform(transform);
  const { a, d, e, f } = transform;
  const part = { left: -e / a, top: -f / d, right: (width - e) / a, bottom: (height - f) / d };
  for (const piece of pieces) {
    if (!boxesOverlap(boxOf(piece), part)) continue;
    layer.beginPath();
    trace(layer, piece);
    layer.fill();
  }
  layer.globalCompositeOperation = 'source-in';
  layer.fillStyle = context.fillStyle;
  layer.fillRect(part.left, part.top, part.right - part.left, part.bottom - part.top);
  context.save();
  context.resetTransform();
  context.drawImage(layer.canvas, 0, 0);
  context.restore();
}
