import { expect, test } from 'vitest';
import { english } from '../../settings/index.ts';
import { dialValue, minuteAt, pointAt, sectorPath, spokenRest } from './dial.ts';

test.each([
  [270, 270, 5],
  [3570, 3570, 60],
  [3600, 3600, 60],
  [3599, 3600, 60],
  [3540, 3600, 59],
  [45, 45, 45],
  [45, 60, 1],
  [0, 300, 0],
])('with %i of %i seconds left the dial shows %i', (left, setTime, value) => {
  expect(dialValue({ left, setTime })).toBe(value);
});

test.each([
  [4 * 6, 105, 4],
  [4 * 6 + 2.9, 105, 4],
  [4 * 6, 90, 5],
  [359, 105, 60],
  [1, 90, 60],
])('a touch on the dial at %d degrees, %d from the centre, sets %i minutes', (degrees, distance, minute) => {
  const { x, y } = pointAt(degrees, distance);
  expect(minuteAt(x, y, 100)).toBe(minute);
});

test('a sector of more than 180 degrees is drawn as the larger arc', () => {
  const flags = [180, 186].map((end) => sectorPath(0, 0, 70, 0, end).split(' ')[7]);
  expect(flags).toEqual(['0', '1']);
});

test.each([
  [299, 300, '5 Minutes'],
  [240, 300, '4 Minutes'],
  [30, 300, '1 Minute'],
  [9, 300, '10 Seconds Remaining'],
  [3600, 3600, '1 Hour'],
  [3599, 3600, '60 Minutes'],
  [40, 45, ''],
])('with %i of %i seconds left, a screen reader says "%s"', (left, setTime, said) => {
  expect(spokenRest({ left, setTime }, english)).toBe(said);
});
