import { expect, test } from 'vitest';
import { english } from '../settings/index.ts';
import { fromSeconds, spokenClockTime, spokenDuration, spokenTimerField, toSeconds } from './index.ts';

test.each([
  [90.7, 90],
  [-90, 90],
  [Number.NaN, 0],
  [3599.9, 3599],
  [400_000, 359_999],
])('%d seconds are shown as %d', (value, shown) => expect(toSeconds(fromSeconds(value))).toBe(shown));

test.each([
  [0, 0, false, 'Clock. Twelve A. M'],
  [12, 30, false, 'Clock. Twelve Thirty P. M'],
  [14, 5, false, 'Clock. Two Zero Five P. M'],
  [14, 5, true, 'Clock. Fourteen Zero Five'],
  [0, 0, true, 'Clock. Zero'],
])('%d:%d is spoken (24 hours: %s) "%s"', (hours, minutes, is24Hours, spoken) => {
  expect(spokenClockTime({ hours, minutes }, is24Hours, english)).toBe(spoken);
});

test('spoken durations leave out units that are zero', () => {
  expect(spokenDuration({ hours: 0, minutes: 5, seconds: 0 }, english)).toBe('5 Minutes');
  expect(spokenDuration({ hours: 1, minutes: 0, seconds: 1, centiseconds: 40 }, english)).toBe(
    '1 Hour 1 Second 40 Centiseconds',
  );
  expect(spokenTimerField('minutes', 1, english)).toBe('1 Minute Edit minutes');
});
