import { expect, test } from 'vitest';
import {
  canBeKept,
  type Draft,
  draftOf,
  finished,
  linesOf,
  shortened,
  withAdded,
  withImported,
  withPasted,
  withRemoved,
  withTitle,
  withWritten,
  writtenIn,
} from './editing.ts';
import type { SpinnerList } from './spinner-config.ts';

const listOf = (titles: readonly string[], name = 'Class 4b') =>
  ({
    list_name: name,
    list_value: titles.map((title) => ({ title, color: '' })),
    style: { id: '1' },
  }) as SpinnerList;
const draft = (titles: readonly string[], name?: string) => draftOf(listOf(titles, name), false);
const untouched = draftOf(listOf(['Item 1', 'Item 2']), true);
const halfWritten = withTitle(untouched, 0, 'x');
const titles = ({ list }: Draft) => list.list_value.map(({ title }) => title);

test.each([
  ['untouched', untouched, ['', '']],
  ['half written', halfWritten, ['x', '']],
  ['with more items', withAdded(withTitle(halfWritten, 1, 'Item 2'), 'Item 1'), ['x', 'Item 2', 'Item 1']],
])('an unfinished new list is restored: %s', (_, before, written) => {
  expect(writtenIn(before)).toEqual({ list_name: 'Class 4b', titles: written });
  expect(withWritten(untouched, writtenIn(before)).list).toEqual({ ...before.list, list_value: expect.anything() });
  expect(writtenIn(withWritten(untouched, writtenIn(before)))).toEqual(writtenIn(before));
  expect(writtenIn(withWritten(untouched, { list_name: '', titles: [] })).titles).toEqual(['', '']);
});

test('an item counts as filled in even if its text equals the default one', () => {
  const named = withTitle(withTitle(untouched, 0, 'Item 1'), 1, 'Item 2');
  expect(writtenIn(named).titles).toEqual(['Item 1', 'Item 2']);
  expect(canBeKept(named)).toBe(true);
  expect(titles(withImported(named, ['a']))).toEqual(['Item 1', 'Item 2', 'a']);
});

test('pasted text gives one item for each line that isn’t blank', () => {
  expect(linesOf('Ada\tLovelace\r\n\r\n  Ben \r\nChloé\r\n')).toEqual(['Ada Lovelace', 'Ben', 'Chloé']);
});

test.each<[string, Draft, number, string[], string[]]>([
  [
    'pasted lines replace the same number of rows, from the current one on',
    draft(['x', 'y', 'z', 'w']),
    1,
    ['a', 'b'],
    ['x', 'a', 'b', 'w'],
  ],
  ['pasted lines after the last row are added', draft(['x', 'y']), 1, ['a', 'b', 'c'], ['x', 'a', 'b', 'c']],
  [
    'pasting into a saved list keeps an item named "Item 1"',
    draft(['Item 1', 'y', 'z']),
    1,
    ['a', 'b'],
    ['Item 1', 'a', 'b'],
  ],
  ['pasting into a new list replaces its untouched rows', untouched, 2, ['a', 'b'], ['a', 'b']],
])('%s', (_, before, position, lines, after) => expect(titles(withPasted(before, position, lines))).toEqual(after));

test('a list has at most 50 items, and the editor knows how many were left out until the next change', () => {
  const lines = Array.from({ length: 60 }, (_, at) => `${at}`);
  expect(titles(withPasted(untouched, 0, lines))).toHaveLength(50);
  const imported = withImported(draft(['x', 'y']), lines);
  expect([titles(imported).length, imported.leftOut]).toEqual([50, 12]);
  expect(withRemoved(imported, 0).leftOut).toBe(0);
});

test.each<[string, Draft, string[], string[]]>([
  ['an import replaces the untouched rows of a new list', untouched, ['a', 'b', 'c'], ['a', 'b', 'c']],
  ['an import of one entry leaves one untouched row', untouched, ['a'], ['a', 'Item 2']],
  ['an import keeps a row that is filled in', halfWritten, ['a'], ['x', 'a']],
  ['an import is added after the items of a saved list', draft(['Item 1', 'y']), ['a'], ['Item 1', 'y', 'a']],
  ['an empty import changes nothing', untouched, [], ['Item 1', 'Item 2']],
])('%s', (_, before, entries, after) => expect(titles(withImported(before, entries))).toEqual(after));

test.each([
  ['a list with two items and a name can be saved', withTitle(halfWritten, 1, 'y'), true],
  ['a list without a name can’t be saved', draft(['a', 'b'], ' '), false],
  ['an untouched new list can’t be saved', untouched, false],
  ['a new list with one item can’t be saved', halfWritten, false],
  ['a saved list with items named "Item 1" and "Item 2" can be saved', draft(['Item 1', 'Item 2']), true],
  ['a list with only one item that isn’t blank can’t be saved', draft(['a', ' ']), false],
  ['a list with two items and a blank one can be saved', draft(['a', '', 'b']), true],
])('%s', (_, written, answer) => expect(canBeKept(written)).toBe(answer));

test('blank rows aren’t saved, and the colours follow without gaps', () => {
  const { list_value } = finished(draft(['a', '', 'b']));
  expect(list_value.map(({ title, color }) => [title, color])).toEqual([
    ['a', '#00A49A'],
    ['b', '#E19100'],
  ]);
});

test('removing or renaming an item changes no other', () => {
  expect(titles(withRemoved(draft(['a', 'b', 'c']), 1))).toEqual(['a', 'c']);
  expect(titles(withTitle(draft(['a', 'b']), 1, 'c'.repeat(120)))).toEqual(['a', 'c'.repeat(100)]);
});

test('removing an item keeps the text in the row for a new item', () => {
  const writing = { ...draft(['a', 'b', 'c']), row: 'Dan' };
  expect(writtenIn(withRemoved(writing, 1)).titles).toEqual(['a', 'c', 'Dan']);
  expect(writtenIn(withAdded(withRemoved(writing, 1), 'Dan')).titles).toEqual(['a', 'c', 'Dan']);
});

test.each([
  ['c'.repeat(99), '🦊', ''],
  ['c'.repeat(98), '🦊', '🦊'],
  ['c'.repeat(97), '👩🏽‍🏫', ''],
  ['c'.repeat(101), '', ''],
])('a text that is too long is cut after a whole character: %s%s', (letters, emoji, left) => {
  expect(shortened(`${letters}${emoji}and more`).startsWith(letters.slice(0, 100) + left)).toBe(true);
  expect(shortened(`${letters}${emoji}`)).toBe(letters.slice(0, 100) + left);
});
