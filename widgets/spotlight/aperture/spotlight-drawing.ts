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
  // Cut out last: a hole that is spared from the start would let a hair of every colour in at its edge.
  context.globalCompositeOperation = 'destination-out';
  // It takes away as much as the fill covers: a picture would leave the dark between its emoji.
  context.fillStyle = '#000000';
  context.fill(outline);
  context.globalCompositeOperation = 'source-over';
  if (edge) drawApertureEdge(context, outline, spot, edge);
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

/** Strokes on the edge, each narrower than the one below it. Their inner halves fall to the hole. */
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

/** While a spot moves, its outline stays the same. */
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

/** Around the origin. */
function trace(sink: CanvasPath, { dpr, shape, size }: Spot, offset?: number): void {
  traceSpotlightPath(sink, { x: 0, y: 0 }, { shape, size, scale: dpr, offset });
}
