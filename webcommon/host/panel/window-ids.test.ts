import { expect, test } from 'vitest';
import { nextWindowId } from './window-ids.ts';

test.each([
  ['ids count up', 1, ['1'], '2'],
  ['the id of a closed window isn’t used again soon', 4, ['1'], '5'],
  ['if the next id is in use, the smallest free one is taken', 4, ['1', '5'], '2'],
  ['the largest id is 1000', 999, ['1', '999'], '1000'],
  ['after the largest id, the smallest free one is taken, except that of the first window', 1000, ['2', '3'], '4'],
])('%s', (_, last, open, next) => expect(nextWindowId(last, open)).toBe(next));
