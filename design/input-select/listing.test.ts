/*
 * Tests the functions that turn options into the rows of the list, find the selected ones and move
 * the highlight. They work on plain values and need no DOM. The options use the field names `code`
 * and `name`, so reading a fixed `value` or `label` would not pass.
 */
import { describe, expect, test } from 'vitest';
import { optionKeys } from '../menu/select-option.ts';
import { indexesOf, listRows, nextHighlight, overLimit, searched, tidyDividers } from './listing.ts';

const keys = optionKeys('code', 'name');
const line = { isDivider: true };
const paris = { code: 1, name: 'Paris', region: 'Europe' };
/**
 * The code 0 is falsy but must still count as a value.
 */
const lima = { code: 0, name: 'Lima', region: 'America' };
const rome = { code: 2, name: 'Rome', region: 'Europe' };
const other = { code: 'other', name: 'Elsewhere', isNotFiltered: true };

test("a search ignores case, and keeps dividers and options that aren't filtered", () => {
  expect(searched([paris, line, lima, other], 'PAR', keys)).toEqual([paris, line, other]);
  expect(searched(['Red', 'Green'], 'gre', keys)).toEqual(['Green']);
});

// All three spellings, one of them with a separate combining dot, are reduced to "ist".
test.each(['ist', 'İST', 'i̇st'])('"%s" finds İstanbul', (text) => {
  expect(searched(['İstanbul', 'Lima'], text, keys)).toEqual(['İstanbul']);
});

test.each([
  ['at the start', [line, paris, rome], [paris, rome]],
  ['at the end', [paris, rome, line], [paris, rome]],
  ['two in a row', [paris, line, line, rome], [paris, line, rome]],
  ['two at the end', [paris, line, line], [paris]],
  ['alone', [line], []],
])('unneeded dividers are removed: %s', (_, options, tidy) => expect(tidyDividers<object>(options)).toEqual(tidy));

test('only a list with more options than its limit is over the limit', () => {
  expect(overLimit([paris, rome], 1)).toBe(true);
  expect(overLimit([paris], 1)).toBe(false);
  expect(overLimit([paris, rome], undefined)).toBe(false);
});

describe('the indexes of the selected values', () => {
  const options = [line, paris, lima, rome];

  // Rome is at 3 and Lima at 2, since the divider at 0 counts as a position.
  test('are found by value, including 0, in the order of the selection', () => {
    expect(indexesOf<object>([{ code: 2 }, { code: 0 }], options, keys)).toEqual([3, 2]);
  });

  // Without a check for missing values, `{ name: 'x' }` would match `{ name: 'y' }`, as both codes
  // are undefined.
  test('leave out missing values, even if an option has no value either', () => {
    expect(indexesOf<object>([undefined, null, { name: 'x' }], [{ name: 'y' }, ...options], keys)).toEqual([]);
  });

  // The blank option shares the code 0 with Lima. Skipping it gives Lima's index 1 instead of 0.
  test('leave out the blank option', () => {
    expect(indexesOf<object>([{ code: 0 }], [{ code: 0, name: '' }, lima], keys, { code: 0, name: '' })).toEqual([1]);
  });
});

test('rows are grouped in the order of first appearance, and numbered including dividers', () => {
  const blank = { name: 'None', region: '' };
  const rows = listRows('zone', [paris, lima, rome], keys, {
    blankOption: blank,
    groupBy: (option: { region: string }) => option.region,
  });
  // The blank option has no code, hence "undefined" in its id. Rome moves ahead of Lima to join
  // Paris, and headers don't use up a number.
  expect(rows.map((row) => row.id)).toEqual([
    'zone_undefined_0',
    'groupHeader_Europe',
    'zone_1_1',
    'zone_2_2',
    'groupHeader_America',
    'zone_0_3',
  ]);
  expect(rows.flatMap((row) => (row.kind === 'option' ? row.posInSet : []))).toEqual([1, 2, 3, 4]);
  expect(listRows<object>('zone', [paris, line, rome], keys).map((row) => row.id)).toEqual([
    'zone_1_0',
    'divider_1',
    'zone_2_2',
  ]);
});

// Going down from "c" gives (2 + 1 + 3) % 3 = 0, so "a". An id that is no longer listed counts as
// no highlight.
test.each([
  [undefined, 1, 'a'],
  [undefined, -1, 'c'],
  ['a', 1, 'b'],
  ['c', 1, 'a'],
  ['a', -1, 'c'],
  ['gone', 1, 'a'],
] as const)('an arrow key moves the highlight from %s by %i to %s', (from, step, to) => {
  expect(nextHighlight(['a', 'b', 'c'], from, step)).toBe(to);
});
