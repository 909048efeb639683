/*
 * Checks `resizeByEdge` with a table of drags that all start from the same window. Its page is 400
 * by 300, because the head takes 32 of the height.
 */
import { expect, test } from 'vitest';
import { resizeByEdge } from './sizing.ts';

const before = { x: 100, y: 100, width: 400, height: 332 };
/**
 * A ratio of 0 turns the aspect ratio off.
 */
const free = { minimumSize: undefined, maximumSize: undefined, aspectRatio: 0, head: 32 };
const size = (width: number, height: number) => ({ width, height });

// With a ratio of 4 / 3, a width of 600 needs a height of 600 / (4 / 3) + 32 = 482.
test.each([
  ['the opposite corner stays', 'top-left', [410, 312], free, [90, 120, 410, 312]],
  ['the minimum size is kept', 'left', [20, 332], { ...free, minimumSize: size(300, 0) }, [200, 100, 300, 332]],
  ['the maximum size is kept', 'right', [900, 900], { ...free, maximumSize: size(500, 400) }, [100, 100, 500, 400]],
  ['the page keeps its aspect ratio', 'right', [600, 332], { ...free, aspectRatio: 4 / 3 }, [100, 100, 600, 482]],
  [
    'the bottom edge also changes the width',
    'bottom',
    [400, 482],
    { ...free, aspectRatio: 4 / 3 },
    [100, 100, 600, 482],
  ],
  [
    'the maximum height also limits the width',
    'right',
    [900, 332],
    { ...free, aspectRatio: 1, maximumSize: size(2000, 532) },
    [100, 100, 500, 532],
  ],
] as const)('%s', (_, edge, [wide, high], traits, [x, y, width, height]) => {
  // The wanted position is left unchanged, as the result takes its position from the edge and
  // `before`.
  expect(resizeByEdge(before, { ...before, ...size(wide, high) }, edge, traits)).toEqual({ x, y, width, height });
});
