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
])('a new list goes on where it was left: %s', (_, before, written) => {
  expect(writtenIn(before)).toEqual({ list_name: 'Class 4b', titles: written });
  expect(withWritten(untouched, writtenIn(before)).list).toEqual({ ...before.list, list_value: expect.anything() });
  expect(writtenIn(withWritten(untouched, writtenIn(before)))).toEqual(writtenIn(before));
  expect(writtenIn(withWritten(untouched, { list_name: '', titles: [] })).titles).toEqual(['', '']);
});

test('a row that is written like an untouched one is written', () => {
  const named = withTitle(withTitle(untouched, 0, 'Item 1'), 1, 'Item 2');
  expect(writtenIn(named).titles).toEqual(['Item 1', 'Item 2']);
  expect(canBeKept(named)).toBe(true);
  expect(titles(withImported(named, ['a']))).toEqual(['Item 1', 'Item 2', 'a']);
});

test('pasted text gives an item for each line that says something', () => {
  expect(linesOf('Ada\tLovelace\r\n\r\n  Ben \r\nChloé\r\n')).toEqual(['Ada Lovelace', 'Ben', 'Chloé']);
});

test.each<[string, Draft, number, string[], string[]]>([
  ['lines replace the rows from a field on', draft(['x', 'y', 'z', 'w']), 1, ['a', 'b'], ['x', 'a', 'b', 'w']],
  ['more lines than rows', draft(['x', 'y']), 1, ['a', 'b', 'c'], ['x', 'a', 'b', 'c']],
  [
    'a saved list keeps an item that is called "Item 1"',
    draft(['Item 1', 'y', 'z']),
    1,
    ['a', 'b'],
    ['Item 1', 'a', 'b'],
  ],
  ['in a new list the unwritten rows go', untouched, 2, ['a', 'b'], ['a', 'b']],
])('%s', (_, before, position, lines, after) => expect(titles(withPasted(before, position, lines))).toEqual(after));

test('fifty items are the most, and the editor knows how many were left out until the next change', () => {
  const lines = Array.from({ length: 60 }, (_, at) => `${at}`);
  expect(titles(withPasted(untouched, 0, lines))).toHaveLength(50);
  const imported = withImported(draft(['x', 'y']), lines);
  expect([titles(imported).length, imported.leftOut]).toEqual([50, 12]);
  expect(withRemoved(imported, 0).leftOut).toBe(0);
});

test.each<[string, Draft, string[], string[]]>([
  ['an import replaces the rows of a new list', untouched, ['a', 'b', 'c'], ['a', 'b', 'c']],
  ['one entry leaves a row', untouched, ['a'], ['a', 'Item 2']],
  ['a written row stays', halfWritten, ['a'], ['x', 'a']],
  ['an import follows the items of a saved list', draft(['Item 1', 'y']), ['a'], ['Item 1', 'y', 'a']],
  ['nothing changes nothing', untouched, [], ['Item 1', 'Item 2']],
])('%s', (_, before, entries, after) => expect(titles(withImported(before, entries))).toEqual(after));

test.each([
  ['two written items and a name', withTitle(halfWritten, 1, 'y'), true],
  ['no name', draft(['a', 'b'], ' '), false],
  ['untouched', untouched, false],
  ['one written row', halfWritten, false],
  ['a saved list whose items are called so', draft(['Item 1', 'Item 2']), true],
  ['one of two is blank', draft(['a', ' ']), false],
  ['blank rows among others', draft(['a', '', 'b']), true],
])('can be kept: %s', (_, written, answer) => expect(canBeKept(written)).toBe(answer));

test('blank rows are not kept, and the colours close up', () => {
  const { list_value } = finished(draft(['a', '', 'b']));
  expect(list_value.map(({ title, color }) => [title, color])).toEqual([
    ['a', '#00A49A'],
    ['b', '#E19100'],
  ]);
});

test('removing and renaming reach one item', () => {
  expect(titles(withRemoved(draft(['a', 'b', 'c']), 1))).toEqual(['a', 'c']);
  expect(titles(withTitle(draft(['a', 'b']), 1, 'c'.repeat(120)))).toEqual(['a', 'c'.repeat(100)]);
});

test('removing an item leaves what stands in the row for a new one', () => {
  const writing = { ...draft(['a', 'b', 'c']), row: 'Dan' };
  expect(writtenIn(withRemoved(writing, 1)).titles).toEqual(['a', 'c', 'Dan']);
  expect(writtenIn(withAdded(withRemoved(writing, 1), 'Dan')).titles).toEqual(['a', 'c', 'Dan']);
});

test.each([
  ['c'.repeat(99), '🦊', ''],
  ['c'.repeat(98), '🦊', '🦊'],
  ['c'.repeat(97), '👩🏽‍🏫', ''],
  ['c'.repeat(101), '', ''],
])('a text that is too long ends with a whole sign: %s%s', (letters, emoji, left) => {
  expect(shortened(`${letters}${emoji}and more`).startsWith(letters.slice(0, 100) + left)).toBe(true);
  expect(shortened(`${letters}${emoji}`)).toBe(letters.slice(0, 100) + left);
});
