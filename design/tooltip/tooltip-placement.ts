import type { Size } from '#common';

export type Side = 'top' | 'bottom' | 'left' | 'right' | 'auto';
export type TooltipPlacement = Side | `${Side}-start` | `${Side}-end`;
export type TooltipType = 'appName' | 'info' | 'error';

const mirrored: Partial<Record<TooltipPlacement, TooltipPlacement>> = {
  'top-start': 'top-end',
  'top-end': 'top-start',
  'bottom-start': 'bottom-end',
  'bottom-end': 'bottom-start',
  left: 'right',
  'left-start': 'right-start',
  'left-end': 'right-end',
  right: 'left',
  'right-start': 'left-start',
  'right-end': 'left-end',
  'auto-start': 'auto-end',
  'auto-end': 'auto-start',
};

export function flipTooltipPlacement(isRTL: boolean, placement: TooltipPlacement): TooltipPlacement {
  return (isRTL && mirrored[placement]) || placement;
}

/** The placement of a tooltip if none is given. */
export function defaultPlacement(type: TooltipType, isTouch: boolean): TooltipPlacement {
  if (isTouch) return 'bottom-end';
  return type === 'appName' ? 'right' : 'right-start';
}

/** How far to shift the tooltip along its anchor, so that its arrow points at the anchor's middle. */
export function shiftAlongSide(placement: TooltipPlacement, anchor: Size): number {
  switch (placement) {
    case 'top-start':
      return anchor.width / 2 - 17;
    case 'top-end':
      return -anchor.width / 2 + 14;
    case 'bottom-start':
      return anchor.width / 2 - 14;
    case 'bottom-end':
      return -anchor.width / 2 + 17;
    case 'left-start':
    case 'right-start':
      return anchor.height / 2 - 15;
    case 'left-end':
    case 'right-end':
      return anchor.height / 2 - 12;
    default:
      return 0;
  }
}
