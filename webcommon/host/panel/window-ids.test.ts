import { expect, test } from 'vitest';
import { nextWindowId } from './window-ids.ts';

test.each([
  ['ids count up', 1, ['1'], '2'],
  ['an id that was given away is not taken again soon', 4, ['1'], '5'],
  ['one that is open is left out', 4, ['1', '5'], '2'],
  ['the largest', 999, ['1', '999'], '1000'],
  ['after the largest the smallest free one, and never that of the first window', 1000, ['2', '3'], '4'],
])('%s', (_, last, open, next) => expect(nextWindowId(last, open)).toBe(next));
