import type { Point, Rect, Size } from '#common';
import type { ResizeEdge } from '#platform/shell';

/**
 * Returns the bounds for a window whose edge or corner the user drags; the opposite side stays. `least` keeps the
 * frame's own buttons accessible. The main process applies the window's own size limits.
 */
export function resizedBounds(start: Rect, edge: ResizeEdge, by: Point, minSize: Size): Rect {
  const left = edge.includes('left');
  const top = edge.includes('top');
  const wide = left ? start.width - by.x : edge.includes('right') ? start.width + by.x : start.width;
  const high = top ? start.height - by.y : edge.includes('bottom') ? start.height + by.y : start.height;
  const width = Math.round(Math.max(minSize.width, wide));
  const height = Math.round(Math.max(minSize.height, high));
  return {
    x: left ? start.x + start.width - width : start.x,
    y: top ? start.y + start.height - height : start.y,
    width,
    height,
  };
}
