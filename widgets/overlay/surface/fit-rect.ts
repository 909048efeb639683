import type { Rect, Size } from '#common';

/** Minimum distance between the rectangle and the edges of the surface in CSS pixels. */
export const RECT_PADDING = 16;

/** The largest centred rectangle with an aspect ratio. Empty if there is no room. */
export function fitRect({ width, height }: Size, aspectRatio: number): Rect {
  const free = { width: width - 2 * RECT_PADDING, height: height - 2 * RECT_PADDING };
  if (free.width <= 0 || free.height <= 0 || !(aspectRatio > 0)) return { x: 0, y: 0, width: 0, height: 0 };
  const across = Math.min(free.width, free.height * aspectRatio);
  const down = across / aspectRatio;
  return { x: (width - across) / 2, y: (height - down) / 2, width: across, height: down };
}
