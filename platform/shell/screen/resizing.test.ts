import { expect, test } from 'vitest';
import { resizedBounds } from './resizing.ts';

const start = { x: 100, y: 100, width: 400, height: 332 };
const free = { aspectRatio: 0, head: 32 };

test.each([
  ['the right edge widens', 'right', [50, 99], free, [100, 100, 450, 332]],
  ['the top left corner moves while the other stays', 'top-left', [-10, 20], free, [90, 120, 410, 312]],
  [
    'no smaller than the minimum, and the right side stays',
    'left',
    [380, 0],
    { ...free, minimum: { width: 300, height: 0 } },
    [200, 100, 300, 332],
  ],
  [
    'no larger than the maximum',
    'bottom-right',
    [900, 900],
    { ...free, maximum: { width: 500, height: 400 } },
    [100, 100, 500, 400],
  ],
  [
    'a ratio holds for the page below the title bar',
    'right',
    [200, 0],
    { aspectRatio: 4 / 3, head: 32 },
    [100, 100, 600, 482],
  ],
  ['pulling down widens in the same ratio', 'bottom', [0, 150], { aspectRatio: 4 / 3, head: 32 }, [100, 100, 600, 482]],
  [
    'a ratio keeps to the maximum height',
    'right',
    [900, 0],
    { aspectRatio: 1, head: 0, maximum: { width: 2000, height: 500 } },
    [100, 100, 500, 500],
  ],
] as const)('%s', (_, edge, [x, y], limits, [left, top, width, height]) => {
  expect(resizedBounds(start, edge, { x, y }, limits)).toEqual({ x: left, y: top, width, height });
});
