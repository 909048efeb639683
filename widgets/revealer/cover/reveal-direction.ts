import type { Size } from '#common';

export type Axis = 'horizontal' | 'vertical';

/** The direction from the cover's anchored side to its free edge. */
export type RevealDirection = 'left-to-right' | 'right-to-left' | 'top-to-bottom' | 'bottom-to-top';

/** `anchorAtStart`: whether the cover is anchored at the left or top. */
export const revealDirections: Readonly<Record<RevealDirection, { axis: Axis; anchorAtStart: boolean }>> = {
  'left-to-right': { axis: 'horizontal', anchorAtStart: true },
  'right-to-left': { axis: 'horizontal', anchorAtStart: false },
  'top-to-bottom': { axis: 'vertical', anchorAtStart: true },
  'bottom-to-top': { axis: 'vertical', anchorAtStart: false },
};

/** The direction to use when a movement along an axis starts to uncover the screen. */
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
