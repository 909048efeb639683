import { expect, test } from 'vitest';
import { flipTooltipPlacement, shiftAlongSide } from './tooltip-placement.ts';

test.each([
  ['left-end', 'right-end'],
  ['right-start', 'left-start'],
  ['bottom-start', 'bottom-end'],
  ['auto-end', 'auto-start'],
  ['top', 'top'],
] as const)('the placement %s becomes %s on a right-to-left page only', (placement, mirrored) => {
  expect(flipTooltipPlacement(true, placement)).toBe(mirrored);
  expect(flipTooltipPlacement(false, placement)).toBe(placement);
});

test.each([
  ['top-start', 33],
  ['top-end', -36],
  ['bottom-start', 36],
  ['bottom-end', -33],
  ['right-start', 5],
  ['left-end', 8],
  ['bottom', 0],
] as const)('a tooltip at %s is shifted by %i px along an anchor of 100 x 40 px', (placement, shift) => {
  expect(shiftAlongSide(placement, { width: 100, height: 40 })).toBe(shift);
});
