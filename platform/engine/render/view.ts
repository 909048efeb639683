import { clamp, type Point } from '#common';
import type { Box } from '../boxes.ts';

/** Which part of a slide a canvas shows: the point in its top left corner, and how many style pixels a unit takes. */
export interface View extends Point {
  zoom: number;
}

export const homeView: View = { x: 0, y: 0, zoom: 1 };

const smallestZoom = 0.25;
const largestZoom = 8;

export function toSlide({ x, y, zoom }: View, point: Point): Point {
  return { x: x + point.x / zoom, y: y + point.y / zoom };
}

export function toCanvas({ x, y, zoom }: View, point: Point): Point {
  return { x: (point.x - x) * zoom, y: (point.y - y) * zoom };
}

/** Enlarges and shifts, so that what lies at a place of the canvas goes with it. */
export function moved(view: View, at: Point, scale: number, shift: Point): View {
  const zoom = clamp(view.zoom * scale, smallestZoom, largestZoom);
  const held = toSlide(view, at);
  return { x: held.x - (at.x + shift.x) / zoom, y: held.y - (at.y + shift.y) / zoom, zoom };
}

export function sameView(one: View, other: View): boolean {
  return one.x === other.x && one.y === other.y && one.zoom === other.zoom;
}

/** Lets a canvas with `ratio` pixels to a style pixel draw in slide units. Its corner may lie inside the screen's. */
export function drawThrough(
  context: CanvasRenderingContext2D,
  { x, y, zoom }: View,
  ratio: number,
  { left, top }: Pick<Box, 'left' | 'top'> = { left: 0, top: 0 },
): void {
  const scale = zoom * ratio;
  context.setTransform(scale, 0, 0, scale, -x * scale - left, -y * scale - top);
}

/** The whole pixels that a part of the slide touches. */
export function pixelsOf({ left, top, right, bottom }: Box, { x, y, zoom }: View, ratio: number): Box {
  const scale = zoom * ratio;
  return {
    left: Math.floor((left - x) * scale) - 1,
    top: Math.floor((top - y) * scale) - 1,
    right: Math.ceil((right - x) * scale) + 1,
    bottom: Math.ceil((bottom - y) * scale) + 1,
  };
}

/** The part of the slide that lies under some pixels. */
export function partUnder({ left, top, right, bottom }: Box, { x, y, zoom }: View, ratio: number): Box {
  const scale = zoom * ratio;
  return { left: x + left / scale, top: y + top / scale, right: x + right / scale, bottom: y + bottom / scale };
}
