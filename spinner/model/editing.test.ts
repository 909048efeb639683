import { expect, test } from 'vitest';
import {
  canBeKept,
  type Draft,
  finished,
  isPlaceholder,
  linesOf,
  withImported,
  withPasted,
  withRemoved,
  withTitle,
  withWritten,
  writtenIn,
} from './editing.ts';
import type { SpinnerList } from './spinner-config.ts';

const draft = (titles: readonly string[], isNew = false, name = 'Class 4b'): Draft => ({
  list: {
    list_name: name,
    list_value: titles.map((title) => ({ title, color: '' })),
    style: { id: '1' },
  } as SpinnerList,
  isNew,
  placeholders: ['Item 1', 'Item 2'],
  pasted: 0,
  imported: 0,
});
const untouched = draft(['Item 1', 'Item 2'], true);
const titles = ({ list }: Draft) => list.list_value.map(({ title }) => title);

test.each([
  ['untouched', ['Item 1', 'Item 2'], ['', '']],
  ['half written', ['Ada', 'Item 2'], ['Ada', '']],
  ['with more items', ['Ada', 'Ben', 'Item 1'], ['Ada', 'Ben', 'Item 1']],
])('a new list goes on where it was left: %s', (_, items, written) => {
  const before = draft(items, true);
  expect(writtenIn(before)).toEqual({ list_name: 'Class 4b', titles: written });
  expect(titles(withWritten(untouched, writtenIn(before)))).toEqual(items);
  expect(titles(withWritten(untouched, { list_name: '', titles: [] }))).toEqual(titles(untouched));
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

test('fifty items are the most', () => {
  const lines = Array.from({ length: 60 }, (_, at) => `${at}`);
  expect(titles(withPasted(untouched, 0, lines))).toHaveLength(50);
  expect(titles(withImported(draft(['x', 'y']), lines))).toHaveLength(50);
});

test.each<[string, Draft, string[], string[]]>([
  ['an import replaces the rows of a new list', untouched, ['a', 'b', 'c'], ['a', 'b', 'c']],
  ['one entry leaves a row', untouched, ['a'], ['a', 'Item 2']],
  ['a written row stays', draft(['x', 'Item 2'], true), ['a'], ['x', 'a']],
  ['an import follows the items of a saved list', draft(['Item 1', 'y']), ['a'], ['Item 1', 'y', 'a']],
  ['nothing changes nothing', untouched, [], ['Item 1', 'Item 2']],
])('%s', (_, before, entries, after) => expect(titles(withImported(before, entries))).toEqual(after));

test.each([
  ['two written items and a name', draft(['a', 'b'], true), true],
  ['no name', draft(['a', 'b'], true, ' '), false],
  ['untouched', untouched, false],
  ['one written row', draft(['a', 'Item 2'], true), false],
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

test('only the first two rows of a new list can be unwritten', () => {
  expect([0, 1, 2].map((index) => isPlaceholder(draft(['Item 2', 'Item 1', 'Item 1'], true), index))).toEqual([
    true,
    false,
    false,
  ]);
  expect(isPlaceholder(draft(['Item 1', 'Item 2']), 0)).toBe(false);
});

test('removing and renaming reach one item', () => {
  expect(titles(withRemoved(draft(['a', 'b', 'c']), 1))).toEqual(['a', 'c']);
  expect(titles(withTitle(draft(['a', 'b']), 1, 'c'.repeat(120)))).toEqual(['a', 'c'.repeat(100)]);
});
