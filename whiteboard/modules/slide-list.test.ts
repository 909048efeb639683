/*
 * Checks the pure functions that choose which slides of a long list are in view, mostly at the
 * ends of the list.
 */
import { expect, test } from 'vitest';
import { centeredStart, type SlideListItem, startThatShows, windowAt } from './slide-list.ts';

/**
 * Fills in only the index, which is enough because the tested functions don't read the slides'
 * fields.
 */
const slides = (count: number) => Array.from({ length: count }, (_, index) => ({ index }) as SlideListItem);

test.each([
  ['at the start of a long list', 10, 0, [0, 1, 2, 3, 4], 0, true, false],
  ['in the middle of a long list', 10, 3, [3, 4, 5, 6, 7], 3, true, true],
  ['when scrolled beyond the end', 10, 8, [5, 6, 7, 8, 9], 5, false, true],
  ['when scrolled before the start', 10, -3, [0, 1, 2, 3, 4], 0, true, false],
  ['in a short list', 3, 2, [0, 1, 2], 0, false, false],
  ['in an empty list', 0, 0, [], 0, false, false],
])('up to five slides are visible %s', (_, count, start, seen, first, canIncrease, canDecrease) => {
  // The rest is compared as a whole, so a new field in the window must be added below.
  const { visibleSlides, ...window } = windowAt(slides(count), start, 5);
  expect(visibleSlides.map(({ index }) => index)).toEqual(seen);
  expect(window).toEqual({
    visibleSlidesStartIndex: first,
    canIncreaseVisibleStartIndex: canIncrease,
    canDecreaseVisibleStartIndex: canDecrease,
  });
});

// Slide 9 would start at 9 - 2 = 7, but ten slides with five in view allow 5 at most.
test.each([
  [0, 0],
  [4, 2],
  [9, 5],
])('slide %i is centred if possible, by showing the slides from %i on', (current, start) => {
  expect(centeredStart(current, 5, 10)).toBe(start);
});

test.each([
  [2, 4, 2],
  [6, 4, 4],
  [9, 4, 5],
])('slide %i comes into view with the least scrolling, from %i to %i', (current, start, moved) => {
  expect(startThatShows(current, start, 5)).toBe(moved);
});
