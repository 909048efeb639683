import type { Point } from '#common';
import { type FocusIndicatorProfile, focusBands, type focusColours } from '#widgets/overlay';
import type { ApertureSize } from './aperture.ts';
import { traceSpotlightPath } from './aperture-path.ts';
import type { SpotlightShape } from './spotlight-remote-state.ts';

const APERTURE_EDGE_WIDTH = 2;

export interface SpotlightLook {
  colour: string;
  opacity: number;
  image: CanvasPattern | null;
  /** A line with a glow along the inside of the edge. */
  edge: { colour: string; blur: number } | null;
  ring: FocusIndicatorProfile | null;
  ringColours: typeof focusColours;
}

export interface Spot {
  center: Point;
  shape: SpotlightShape;
  size: ApertureSize;
  dpr: number;
}

/** Draws the whole canvas anew. The spot itself stays clear: there the screen below is seen. */
export function drawSpotlight(context: CanvasRenderingContext2D, spot: Spot, look: SpotlightLook): void {
  const { width, height } = context.canvas;
  context.clearRect(0, 0, width, height);
  drawDimming(context, spot, look);
  if (look.edge) drawApertureEdge(context, spot, look.edge);
  if (look.ring) drawFocusIndicator(context, spot, focusBands(look.ring, look.ringColours));
}

function drawDimming(context: CanvasRenderingContext2D, spot: Spot, { colour, opacity, image }: SpotlightLook): void {
  context.globalAlpha = opacity;
  context.beginPath();
  context.rect(0, 0, context.canvas.width, context.canvas.height);
  trace(context, spot);
  for (const style of image ? [colour, image] : [colour]) {
    context.fillStyle = style;
    context.fill('evenodd');
  }
  context.globalAlpha = 1;
}

function drawApertureEdge(
  context: CanvasRenderingContext2D,
  spot: Spot,
  { colour, blur }: { colour: string; blur: number },
): void {
  context.save();
  context.beginPath();
  trace(context, spot);
  context.clip();
  context.beginPath();
  trace(context, spot, -1);
  context.strokeStyle = colour;
  context.lineWidth = APERTURE_EDGE_WIDTH * spot.dpr;
  context.shadowColor = colour;
  context.shadowBlur = blur * spot.dpr;
  context.stroke();
  context.restore();
}

/** Strokes on the edge, each narrower than the one below it; their inner halves are cut off. */
function drawFocusIndicator(context: CanvasRenderingContext2D, spot: Spot, bands: ReturnType<typeof focusBands>): void {
  const outline = outlineAtOrigin(spot);
  const x = spot.center.x * spot.dpr;
  const y = spot.center.y * spot.dpr;
  const outside = new Path2D();
  outside.rect(-x, -y, context.canvas.width, context.canvas.height);
  outside.addPath(outline);
  context.save();
  context.translate(x, y);
  context.clip(outside, 'evenodd');
  let reach = bands.reduce((sum, { width }) => sum + width, 0);
  for (const { width, colour } of bands) {
    context.strokeStyle = colour;
    context.lineWidth = 2 * reach * spot.dpr;
    context.stroke(outline);
    reach -= width;
  }
  context.restore();
}

let lastOutline: { key: string; path: Path2D } | undefined;

/** While a spot moves, its outline stays the same. */
function outlineAtOrigin(spot: Spot): Path2D {
  const { shape, size, dpr } = spot;
  const key = [shape, size.radius, size.width, size.height, dpr].join(':');
  if (lastOutline?.key !== key) {
    const path = new Path2D();
    trace(path, { ...spot, center: { x: 0, y: 0 } });
    lastOutline = { key, path };
  }
  return lastOutline.path;
}

function trace(sink: CanvasPath, { center, dpr, shape, size }: Spot, offset?: number): void {
  traceSpotlightPath(sink, { x: center.x * dpr, y: center.y * dpr }, { shape, size, scale: dpr, offset });
}
