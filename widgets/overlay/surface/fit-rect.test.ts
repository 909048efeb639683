/*
 * Checks `fitRect` for a 16:9 screen.
 */
import { expect, test } from 'vitest';
import { fitRect } from './fit-rect.ts';

// Wide: 1000 - 32 = 968 across and 968 / (16 / 9) = 544.5 down. Tiny: 32 - 32 leaves no room.
test.each([
  ['wide', { width: 1000, height: 600 }, { x: 16, y: 27.75, width: 968, height: 544.5 }],
  ['square', { width: 400, height: 400 }, { x: 16, y: 96.5, width: 368, height: 207 }],
  ['tiny', { width: 32, height: 400 }, { x: 0, y: 0, width: 0, height: 0 }],
])('a %s surface shows the other screen centred and with its aspect ratio', (_, surface, rect) => {
  expect(fitRect(surface, 16 / 9)).toEqual(rect);
});
