/*
 * Feeds invented frame times to `Resolution`, so that the results don't depend on the speed of the
 * computer running the tests.
 */
import { expect, test } from 'vitest';
import { Resolution } from './resolution.ts';

/** The resolution that remains after 200 frames. `interval` returns the time per frame for a resolution. */
function settle(interval: (scale: number) => number): number {
  const resolution = new Resolution();
  let scale = 1;
  for (let frame = 0; frame < 200; frame += 1) scale = resolution.afterFrame(interval(scale));
  return scale;
}

test.each([
  ['a fast computer draws at full resolution', () => 16.7, 1],
  ['a slow computer draws at a lower resolution', (scale: number) => 50 * scale ** 2, 0.5625],
  ['a very slow computer draws at the minimum resolution', (scale: number) => 500 * scale ** 2, 0.421875],
  ['a display with 30 frames a second keeps the full resolution', () => 33.3, 1],
])('%s', (_, interval, scale) => {
  expect(settle(interval)).toBeCloseTo(scale);
});

test("a pause doesn't count as a slow frame, and the resolution is kept after it", () => {
  const resolution = new Resolution();
  // Eight frames complete one evaluation, so 40 ms per frame has already lowered the scale to
  // 0.75.
  for (let frame = 0; frame < 8; frame += 1) resolution.afterFrame(40);
  resolution.rest();
  expect(resolution.afterFrame(60_000)).toBe(0.75);
});
