import type { Point, Rect } from '#common';
import { type FocusIndicatorProfile, focusBands, type focusColours } from '#widgets/overlay';
import { type ApertureSize, halfSize } from './aperture.ts';
import { traceSpotlightPath } from './aperture-path.ts';
import type { SpotlightShape } from './spotlight-remote-state.ts';

const APERTURE_EDGE_WIDTH = 2;
/** How far the ring may extend beyond the spot. Larger than the width of its bands, because corners are pointed. */
const RING_REACH = 24;

export interface SpotlightLook {
  colour: string;
  opacity: number;
  image: CanvasPattern | null;
  /** A line along the edge, with a glow on the inside. */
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
 * Redraws an area of the canvas, given in device pixels. At 4K, redrawing everything takes too long for a single frame.
 * The spot is transparent and shows the screen below.
 */
export function drawSpotlight(context: CanvasRenderingContext2D, area: Rect, spot: Spot, look: SpotlightLook): void {
  const { colour, opacity, image, edge, ring, ringColours } = look;
  const outline = outlineAtOrigin(spot);
  context.save();
  context.beginPath();
  context.rect(area.x, area.y, area.width, area.height);
  context.clip();
  context.clearRect(area.x, area.y, area.width, area.height);
  context.globalAlpha = opacity;
  for (const style of image ? [colour, image] : [colour]) {
    context.fillStyle = style;
    context.fillRect(area.x, area.y, area.width, area.height);
  }
  context.globalAlpha = 1;
  context.translate(spot.center.x * spot.dpr, spot.center.y * spot.dpr);
  if (ring) drawFocusIndicator(context, outline, focusBands(ring, ringColours), spot.dpr);
  // Cut the spot out last. Leaving it out from the start would leave a thin line of each colour at its edge.
  context.globalCompositeOperation = 'destination-out';
  // An opaque colour clears the spot completely. The image would clear only its emoji.
  context.fillStyle = '#000000';
  context.fill(outline);
  context.globalCompositeOperation = 'source-over';
  if (edge) drawApertureEdge(context, outline, spot, edge);
  context.restore();
}

/** The area of a spot with its ring, in whole device pixels. */
export function areaOf({ center, shape, size, dpr }: Spot): Rect {
  const half = halfSize(size, shape);
  // The tips of some outlines extend a little beyond the box.
  const across = half.width * 1.06 + RING_REACH;
  const down = half.height * 1.06 + RING_REACH;
  const x = Math.floor((center.x - across) * dpr);
  const y = Math.floor((center.y - down) * dpr);
  return { x, y, width: Math.ceil(2 * across * dpr) + 1, height: Math.ceil(2 * down * dpr) + 1 };
}

/** Draws the bands as strokes along the edge, widest first. Their inner halves are removed with the spot. */
function drawFocusIndicator(
  context: CanvasRenderingContext2D,
  outline: Path2D,
  bands: ReturnType<typeof focusBands>,
  dpr: number,
): void {
  let reach = bands.reduce((sum, { width }) => sum + width, 0);
  for (const { width, colour } of bands) {
    context.strokeStyle = colour;
    context.lineWidth = 2 * reach * dpr;
    context.stroke(outline);
    reach -= width;
  }
}

function drawApertureEdge(
  context: CanvasRenderingContext2D,
  outline: Path2D,
  spot: Spot,
  { colour, blur }: { colour: string; blur: number },
): void {
  context.clip(outline);
  context.beginPath();
  trace(context, spot, -1);
  context.strokeStyle = colour;
  context.lineWidth = APERTURE_EDGE_WIDTH * spot.dpr;
  context.shadowColor = colour;
  context.shadowBlur = blur * spot.dpr;
  context.stroke();
}

let lastOutline: { key: string; path: Path2D } | undefined;

/** Caches the outline, which doesn't change while the spot moves. */
function outlineAtOrigin(spot: Spot): Path2D {
  const { shape, size, dpr } = spot;
  const key = [shape, size.radius, size.width, size.height, dpr].join(':');
  if (lastOutline?.key !== key) {
    const path = new Path2D();
    trace(path, spot);
    lastOutline = { key, path };
  }
  return lastOutline.path;
}

/** Adds the outline around the origin. */
function trace(sink: CanvasPath, { dpr, shape, size }: Spot, offset?: number): void {
  traceSpotlightPath(sink, { x: 0, y: 0 }, { shape, size, scale: dpr, offset });
}
