/*
 * Checks the printed line for limits that are met or missed, a value that is no number, and no
 * limit at all.
 */
import { expect, test } from 'vitest';
import { lineOf } from './measure.ts';

test.each([
  [{ value: 1.071, atMost: 1.2 }, 'call: 1.07 times an echo (aim: at most 1.2)'],
  [{ value: 1.3, atMost: 1.2 }, 'call: 1.30 times an echo (aim: at most 1.2) MISSED'],
  [{ value: 0.5, atLeast: 0.8 }, 'call: 0.50 times an echo (aim: at least 0.8) MISSED'],
  [{ value: Number.NaN, atMost: 1.2 }, 'call: NaN times an echo (aim: at most 1.2) MISSED'],
  [{ value: 97, digits: 0 }, 'call: 97 times an echo'],
])('%o is printed with its aim', (measured, line) => {
  // Rows hold just what varies; 1.071 also shows the rounding to two default digits.
  expect(lineOf({ what: 'call', unit: 'times an echo', ...measured })).toBe(line);
});
