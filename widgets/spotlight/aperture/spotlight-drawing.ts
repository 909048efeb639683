import type { Point, Rect } from '#common';
import { type FocusIndicatorProfile, focusBands, type focusColours } from '#widgets/overlay';
import { type ApertureSize, halfSize } from './aperture.ts';
import { traceSpotlightPath } from './aperture-path.ts';
import type { SpotlightShape } from './spotlight-remote-state.ts';

const APERTURE_EDGE_WIDTH = 2;
/** More than the bands of the ring, whose corners are pointed. */
const RING_REACH = 24;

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

/**
 * Draws an area of the canvas anew, in device pixels: at 4K the whole of it is too much for every frame. The spot itself
 * stays clear: there the screen below is seen.
 */
export function drawSpotlight(context: CanvasRenderingContext2D, area: Rect, spot: Spot, look: SpotlightLook): void {
  context.save();
  context.beginPath();
  context.rect(area.x, area.y, area.width, area.height);
  context.clip();
  context.clearRect(area.x, area.y, area.width, area.height);
  drawDimming(context, spot, look);
  if (look.edge) drawApertureEdge(context, spot, look.edge);
  if (look.ring) drawFocusIndicator(context, spot, focusBands(look.ring, look.ringColours));
  context.restore();
}

/** What a spot covers with its ring, in whole device pixels. */
export function areaOf({ center, shape, size, dpr }: Spot): Rect {
  const half = halfSize(size, shape);
  // The tips of some outlines reach a little out of their box.
  const across = half.width * 1.06 + RING_REACH;
  const down = half.height * 1.06 + RING_REACH;
  const x = Math.floor((center.x - across) * dpr);
  const y = Math.floor((center.y - down) * dpr);
  return { x, y, width: Math.ceil(2 * across * dpr) + 1, height: Math.ceil(2 * down * dpr) + 1 };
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
