/*
 * Paints a cover that extends from one side of a canvas, with an optional image, a dark line at
 * its free edge and a frame for the focus. `drawCover` clears the canvas, works out the covered
 * band in device pixels and fills it layer by layer; later layers lie on top, with the focus frame
 * last. Lengths arrive in CSS pixels and are multiplied by `dpr` here.
 */
import { type FocusIndicatorProfile, focusBands } from '#widgets/overlay';
import { type RevealDirection, revealDirections } from './reveal-direction.ts';

/** "overlay": the image is drawn on the colour; "replace": only the image is drawn, once it has loaded. */
export type PatternMode = 'overlay' | 'replace';

export interface CoverLook {
  colour: string;
  opacity: number;
  /**
   * If null, the colour is drawn alone, in either mode.
   */
  image: CanvasPattern | null;
  mode: PatternMode;
  focus: FocusIndicatorProfile | null;
}

export interface CoverPlace {
  direction: RevealDirection;
  /** Length of the covered part in CSS pixels. */
  extent: number;
  dpr: number;
}

const EDGE_WIDTH = 2;
const EDGE_ALPHA = 0.2;

/** Redraws the whole canvas. The uncovered part is transparent and shows the screen below. */
export function drawCover(context: CanvasRenderingContext2D, place: CoverPlace, look: CoverLook): void {
  const { width, height } = context.canvas;
  context.clearRect(0, 0, width, height);
  const band = bandOf(place, width, height);
  if (band.width > 0 && band.height > 0) {
    const alphas = coverLayerAlphas(look.opacity, look.image !== null, look.mode);
    fill(context, band, look.colour, alphas.colour);
    if (look.image) fill(context, band, look.image, alphas.image);
    // The line doesn't depend on the opacity, so the edge can be seen even if the cover is fully
    // transparent.
    fill(context, edgeOf(band, place), '#000000', EDGE_ALPHA);
  }
  // `fill` leaves its alpha in the context, and the frame must not inherit it.
  context.globalAlpha = 1;
  if (look.focus) drawFrame(context, look.focus, place.dpr);
}

/**
 * For an opacity of 0.5 with an image, "overlay" gives 0.5 for the colour and 0.4 for the image,
 * and "replace" gives 0 and 0.5. Without an image, even "replace" uses the colour, so the screen
 * stays covered.
 */
export function coverLayerAlphas(opacity: number, hasImage: boolean, mode: PatternMode) {
  if (!hasImage) return { colour: opacity, image: 0 };
  return mode === 'replace' ? { colour: 0, image: opacity } : { colour: opacity, image: 0.8 * opacity };
}

interface Box {
  x: number;
  y: number;
  width: number;
  height: number;
}

function bandOf({ direction, extent, dpr }: CoverPlace, width: number, height: number): Box {
  const { axis, anchorAtStart } = revealDirections[direction];
  const length = Math.round(extent * dpr);
  return axis === 'horizontal'
    ? { x: anchorAtStart ? 0 : width - length, y: 0, width: length, height }
    : { x: 0, y: anchorAtStart ? 0 : height - length, width, height: length };
}

/** A line along the cover's free edge. Half of it lies on the cover. */
function edgeOf(band: Box, { direction, dpr }: CoverPlace): Box {
  const { axis, anchorAtStart } = revealDirections[direction];
  const thickness = EDGE_WIDTH * dpr;
  return axis === 'horizontal'
    ? { ...band, x: band.x + (anchorAtStart ? band.width : 0) - thickness / 2, width: thickness }
    : { ...band, y: band.y + (anchorAtStart ? band.height : 0) - thickness / 2, height: thickness };
}

function fill(context: CanvasRenderingContext2D, box: Box, style: string | CanvasPattern, alpha: number): void {
  if (alpha === 0) return;
  context.globalAlpha = alpha;
  context.fillStyle = style;
  context.fillRect(box.x, box.y, box.width, box.height);
}

/** Draws nested frames along the border of the canvas. */
function drawFrame(context: CanvasRenderingContext2D, profile: FocusIndicatorProfile, dpr: number): void {
  const { width, height } = context.canvas;
  let offset = 0;
  for (const band of focusBands(profile)) {
    // Rounds the borders of the bands, not their widths, so that there are no gaps or overlaps.
    // Two bands of width 1 at a `dpr` of 1.5 get 2 and 1 pixels, 3 together.
    const from = Math.round(offset * dpr);
    offset += band.width;
    const thickness = Math.round(offset * dpr) - from;
    const across = Math.max(0, width - 2 * from);
    const down = Math.max(0, height - 2 * (from + thickness));
    context.fillStyle = band.colour;
    context.fillRect(from, from, across, thickness);
    context.fillRect(from, height - from - thickness, across, thickness);
    context.fillRect(from, from + thickness, thickness, down);
    context.fillRect(width - from - thickness, from + thickness, thickness, down);
  }
}
