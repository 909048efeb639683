import { expect, test } from 'vitest';
import { centeredStart, type SlideListItem, startThatShows, windowAt } from './slide-list.ts';

const slides = (count: number) => Array.from({ length: count }, (_, index) => ({ index }) as SlideListItem);

test.each([
  ['the start of a long list', 10, 0, [0, 1, 2, 3, 4], 0, true, false],
  ['its middle', 10, 3, [3, 4, 5, 6, 7], 3, true, true],
  ['beyond its end', 10, 8, [5, 6, 7, 8, 9], 5, false, true],
  ['before its start', 10, -3, [0, 1, 2, 3, 4], 0, true, false],
  ['a short list', 3, 2, [0, 1, 2], 0, false, false],
  ['an empty one', 0, 0, [], 0, false, false],
])('five slides at %s', (_, count, start, seen, first, canIncrease, canDecrease) => {
  const { visibleSlides, ...window } = windowAt(slides(count), start, 5);
  expect(visibleSlides.map(({ index }) => index)).toEqual(seen);
  expect(window).toEqual({
    visibleSlidesStartIndex: first,
    canIncreaseVisibleStartIndex: canIncrease,
    canDecreaseVisibleStartIndex: canDecrease,
  });
});

test.each([
  [0, 0],
  [4, 2],
  [9, 5],
])('the slide %i stands in the middle where it can: from %i on', (current, start) => {
  expect(centeredStart(current, 5, 10)).toBe(start);
});

test.each([
  [2, 4, 2],
  [6, 4, 4],
  [9, 4, 5],
])('the slide %i comes into a window at %i with the least movement: %i', (current, start, moved) => {
  expect(startThatShows(current, start, 5)).toBe(moved);
});
