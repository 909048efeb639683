import type { Point, Rect, Size } from '#common';
import type { ResizeEdge } from '#platform/shell';

/**
 * The bounds that a person asks for by pulling an edge or a corner; the opposite side stays. `least` keeps the frame's own
 * buttons in reach; the window's limits are the main process's to keep.
 */
export function resizedBounds(start: Rect, edge: ResizeEdge, by: Point, least: Size): Rect {
  const left = edge.includes('left');
  const top = edge.includes('top');
  const wide = left ? start.width - by.x : edge.includes('right') ? start.width + by.x : start.width;
  const high = top ? start.height - by.y : edge.includes('bottom') ? start.height + by.y : start.height;
  const width = Math.round(Math.max(least.width, wide));
  const height = Math.round(Math.max(least.height, high));
  return {
    x: left ? start.x + start.width - width : start.x,
    y: top ? start.y + start.height - height : start.y,
    width,
    height,
  };
}
