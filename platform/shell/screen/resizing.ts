import { clamp, type Point, type Rect, type Size } from '#common';
import type { ResizeEdge } from '#platform/shell';

export interface ResizeLimits {
  minimum?: Size;
  maximum?: Size;
  /** Width divided by height of the page, without the title bar; 0 is free. */
  aspectRatio: number;
  /** The height of the title bar. */
  head: number;
}

/** A window's bounds when the person has pulled an edge or a corner by so much; the opposite side stays. */
export function resizedBounds(start: Rect, edge: ResizeEdge, by: Point, limits: ResizeLimits): Rect {
  const { aspectRatio, head } = limits;
  const least = {
    width: Math.max(limits.minimum?.width ?? 0, 140),
    height: Math.max(limits.minimum?.height ?? 0, head + 24),
  };
  const most = limits.maximum ?? { width: Infinity, height: Infinity };
  const left = edge.includes('left');
  const top = edge.includes('top');
  const sideways = left || edge.includes('right');

  let width = start.width + (left ? -by.x : sideways ? by.x : 0);
  let height = start.height + (top ? -by.y : edge.includes('bottom') ? by.y : 0);
  if (aspectRatio > 0) {
    if (!sideways) width = (height - head) * aspectRatio;
    const widest = Math.min(most.width, (most.height - head) * aspectRatio);
    width = clamp(width, Math.max(least.width, (least.height - head) * aspectRatio), widest);
    height = width / aspectRatio + head;
  } else {
    width = clamp(width, least.width, most.width);
    height = clamp(height, least.height, most.height);
  }
  width = Math.round(width);
  height = Math.round(height);
  return {
    x: left ? start.x + start.width - width : start.x,
    y: top ? start.y + start.height - height : start.y,
    width,
    height,
  };
}
