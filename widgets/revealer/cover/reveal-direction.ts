import type { Size } from '#common';

export type Axis = 'horizontal' | 'vertical';

/** Where the cover is anchored: it reaches from there to its free edge. */
export type RevealDirection = 'left-to-right' | 'right-to-left' | 'top-to-bottom' | 'bottom-to-top';

/** `anchorAtStart`: whether the cover hangs on the side from which the axis is measured, the left or the top. */
export const revealDirections: Readonly<Record<RevealDirection, { axis: Axis; anchorAtStart: boolean }>> = {
  'left-to-right': { axis: 'horizontal', anchorAtStart: true },
  'right-to-left': { axis: 'horizontal', anchorAtStart: false },
  'top-to-bottom': { axis: 'vertical', anchorAtStart: true },
  'bottom-to-top': { axis: 'vertical', anchorAtStart: false },
};

/** The direction in which a first movement along an axis uncovers something. */
export function uncoveringDirection(axis: Axis, movement: number): RevealDirection {
  if (axis === 'horizontal') return movement >= 0 ? 'right-to-left' : 'left-to-right';
  return movement >= 0 ? 'bottom-to-top' : 'top-to-bottom';
}

export function lengthAlong(axis: Axis, { width, height }: Size): number {
  return axis === 'horizontal' ? width : height;
}

export function isValidViewport({ width, height }: Size): boolean {
  return Number.isFinite(width) && Number.isFinite(height) && width > 0 && height > 0;
}
