import { expect, test } from 'vitest';
import { formatPageRange, isValidPageRange, parsePageRange } from './page-range.ts';

test.each([
  ['1-3, 5', [1, 2, 3, 5]],
  ['5, 1-3, 2', [1, 2, 3, 5]],
  ['1 - 3 , 5 ', [1, 2, 3, 5]],
  ['5 ', [5]],
  [' 5, 007', [5, 7]],
  ['4-4', [4]],
  ['١-٣, ۹', [1, 2, 3, 9]],
  [' 5', undefined],
  ['', undefined],
  ['1,,2', undefined],
  ['1-', undefined],
  ['-1', undefined],
  [',1', undefined],
  ['1,', undefined],
  ['3-1', undefined],
  ['1--2', undefined],
  ['1-2-3', undefined],
])('"%s" names the pages %j', (text, pages) => {
  expect(isValidPageRange(text)).toBe(pages !== undefined);
  if (pages) expect(parsePageRange(text)).toEqual(pages);
  else expect(() => parsePageRange(text)).toThrow('Invalid input string');
});

test('a huge page range is limited to the existing pages', () => {
  expect(parsePageRange('2-9999999999, 99999999999999999999', 4)).toEqual([2, 3, 4]);
  expect(parsePageRange('1-99999999999999999999').length).toBeLessThan(100_000);
});

test.each([
  [[], ''],
  [[5, 1, 2, 3, 3], '1-3, 5'],
  [[3, 4], '3-4'],
  [[7, 0], '0, 7'],
])('%j is written as "%s"', (pages, text) => {
  expect(formatPageRange(pages)).toBe(text);
});
