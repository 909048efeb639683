import { clamp, type Point } from '#common';
import type { Box } from '../boxes.ts';

/**
 * The part of a slide that a canvas shows: the point in its top left corner, and the number of style pixels per slide
 * unit.
 */
export interface View extends Point {
  zoom: number;
}

export const homeView: View = { x: 0, y: 0, zoom: 1 };

const minZoom = 0.25;
const maxZoom = 8;

export function toSlide({ x, y, zoom }: View, point: Point): Point {
  return { x: x + point.x / zoom, y: y + point.y / zoom };
}

export function toCanvas({ x, y, zoom }: View, point: Point): Point {
  return { x: (point.x - x) * zoom, y: (point.y - y) * zoom };
}

/** Zooms and moves a view, so that the point of the slide at `at` moves by `shift`. */
export function moved(view: View, at: Point, scale: number, shift: Point): View {
  const zoom = clamp(view.zoom * scale, minZoom, maxZoom);
  const held = toSlide(view, at);
  return { x: held.x - (at.x + shift.x) / zoom, y: held.y - (at.y + shift.y) / zoom, zoom };
}

export function sameView(one: View, other: View): boolean {
  return one.x === other.x && one.y === other.y && one.zoom === other.zoom;
}

/**
 * Sets the transform of a canvas to slide units. `ratio` is the number of pixels per style pixel. The canvas may begin
 * at another point of the screen.
 */
export function applyView(
  context: CanvasRenderingContext2D,
  { x, y, zoom }: View,
  ratio: number,
  { left, top }: Pick<Box, 'left' | 'top'> = { left: 0, top: 0 },
): void {
  const scale = zoom * ratio;
  context.setTransform(scale, 0, 0, scale, -x * scale - left, -y * scale - top);
}

/** The pixels that a part of the slide touches. */
export function pixelsOf({ left, top, right, bottom }: Box, { x, y, zoom }: View, ratio: number): Box {
  const scale = zoom * ratio;
  return {
    left: Math.floor((left - x) * scale) - 1,
    top: Math.floor((top - y) * scale) - 1,
    right: Math.ceil((right - x) * scale) + 1,
    bottom: Math.ceil((bottom - y) * scale) + 1,
  };
}

/** The part of the slide that some pixels show. */
export function partUnder({ left, top, right, bottom }: Box, { x, y, zoom }: View, ratio: number): Box {
  const scale = zoom * ratio;
  return { left: x + left / scale, top: y + top / scale, right: x + right / scale, bottom: y + bottom / scale };
}
