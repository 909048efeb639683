import { middleOf, type Rect, type Size } from '#common';

export type DockSide = 'left' | 'right' | 'top' | 'bottom' | 'center';

export interface DockRequest {
  screenWorkArea: Rect;
  side: DockSide;
  /** Undefined or 0 for the default size. */
  width?: number;
  height?: number;
  /** The distance from the docked edge. */
  snapDistance?: number;
}

/**
 * Returns the bounds of a docked window. By default it covers a third of the work area along its edge, or in the centre
 * half of its width and height.
 */
export function calculateDockBounds(request: DockRequest): Rect {
  const { screenWorkArea: area, side, snapDistance: gap = 0 } = request;
  const width = (share: number) => Math.min(request.width || Math.trunc(area.width / share), area.width);
  const height = (share: number) => Math.min(request.height || Math.trunc(area.height / share), area.height);
  const middle = (size: Size) => ({ ...middleOf(area, size, Math.trunc), ...size });

  switch (side) {
    case 'left':
      return { ...middle({ width: width(3), height: height(1) }), x: area.x + gap };
    case 'right':
      return { ...middle({ width: width(3), height: height(1) }), x: area.x + area.width - width(3) - gap };
    case 'top':
      return { ...middle({ width: width(1), height: height(3) }), y: area.y + gap };
    case 'bottom':
      return { ...middle({ width: width(1), height: height(3) }), y: area.y + area.height - height(3) - gap };
    case 'center':
      return middle({ width: width(2), height: height(2) });
    default:
      return { x: 0, y: 0, width: 0, height: 0 };
  }
}

export function calculateDockWidth(side: DockSide, width: number): number {
  return side === 'left' || side === 'right' ? Math.trunc(width / 3) : width;
}
