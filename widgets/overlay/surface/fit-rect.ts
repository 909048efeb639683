import type { Rect, Size } from '#common';

/** CSS pixels that stay free on every side of the rectangle. */
export const RECT_PADDING = 16;

/** The largest rectangle of these proportions in the middle of a surface; empty where there is no room for one. */
export function fitRect({ width, height }: Size, aspectRatio: number): Rect {
  const free = { width: width - 2 * RECT_PADDING, height: height - 2 * RECT_PADDING };
  if (free.width <= 0 || free.height <= 0 || !(aspectRatio > 0)) return { x: 0, y: 0, width: 0, height: 0 };
  const across = Math.min(free.width, free.height * aspectRatio);
  const down = across / aspectRatio;
  return { x: (width - across) / 2, y: (height - down) / 2, width: across, height: down };
}
