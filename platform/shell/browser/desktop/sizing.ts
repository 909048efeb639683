import { clamp, type Rect, type Size } from '#common';
import type { ResizeEdge, WindowTraits } from '#platform/shell';

type Limits = Pick<WindowTraits, 'minimumSize' | 'maximumSize'>;

export function limitSize(size: Size, { minimumSize, maximumSize }: Limits): Size {
  return {
    width: clamp(size.width, minimumSize?.width || 1, maximumSize?.width || Number.POSITIVE_INFINITY),
    height: clamp(size.height, minimumSize?.height || 1, maximumSize?.height || Number.POSITIVE_INFINITY),
  };
}

/**
 * Returns the bounds of a window after the user drags an edge: within the window's size limits, with the page's aspect
 * ratio kept and the opposite edge fixed. `head` is the height that the page doesn't get.
 */
export function resizeByEdge(
  before: Rect,
  wanted: Rect,
  edge: ResizeEdge,
  { aspectRatio, head, ...limits }: Limits & { aspectRatio: number; head: number },
): Rect {
  let size = limitSize(wanted, limits);
  if (aspectRatio > 0) {
    const widthAt = (height: number) => (height - head) * aspectRatio;
    const heightLeads = edge === 'top' || edge === 'bottom';
    const width = clamp(
      heightLeads ? widthAt(wanted.height) : wanted.width,
      Math.max(limits.minimumSize?.width || 1, widthAt(limits.minimumSize?.height || head + 1)),
      Math.min(limits.maximumSize?.width || Infinity, widthAt(limits.maximumSize?.height || Infinity)),
    );
    size = { width: Math.round(width), height: Math.round(width / aspectRatio + head) };
  }
  return {
    x: edge.includes('left') ? before.x + before.width - size.width : before.x,
    y: edge.includes('top') ? before.y + before.height - size.height : before.y,
    ...size,
  };
}

export function definedOnly(bounds: Partial<Rect>): Partial<Rect> {
  return Object.fromEntries(Object.entries(bounds).filter(([, value]) => value !== undefined));
}

export function roundRect({ x, y, width, height }: Rect): Rect {
  return { x: Math.round(x), y: Math.round(y), width: Math.round(width), height: Math.round(height) };
}
