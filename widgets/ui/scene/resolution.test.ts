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
  ['a quick machine draws everything', () => 16.7, 1],
  ['where each pixel costs time, there are fewer', (scale: number) => 50 * scale ** 2, 0.5625],
  ['but never so few that the dice blur', (scale: number) => 500 * scale ** 2, 0.421875],
  ['a display with 30 frames a second keeps all, since fewer pixels change nothing', () => 33.3, 1],
])('%s', (_, interval, scale) => {
  expect(settle(interval)).toBeCloseTo(scale);
});

test('a rest is no late frame, and what moves next starts as the last ended', () => {
  const resolution = new Resolution();
  for (let frame = 0; frame < 8; frame += 1) resolution.afterFrame(40);
  resolution.rest();
  expect(resolution.afterFrame(60_000)).toBe(0.75);
});
