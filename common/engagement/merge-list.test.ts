import { expect, test } from 'vitest';
import type { DatedList } from './app-settings.ts';
import { ListTrial } from './list-trial.fixture.ts';
import { changedList, mergedList } from './merge-list.ts';

test('after changes to a list in any order, no name is lost and all copies are the same', () => {
  const faults = Array.from({ length: 500 }, (_, seed) => {
    const trial = new ListTrial(seed);
    trial.run(60);
    return trial.findFaults().map((fault) => `seed ${seed}: ${fault}`);
  });
  expect(faults.flat()).toEqual([]);
});

const YEAR = 365 * 86_400_000;
const list = (titles: readonly string[], fields: object = {}): DatedList => ({
  id: 1,
  list_name: '7b',
  settings: { sound: 'none' },
  list_value: titles.map((title) => ({ title, color: '' })),
  ...fields,
});
const titles = ({ list_value }: DatedList) => (list_value as { title: string }[]).map(({ title }) => title);
const ada = list(['Ada', 'Ben', 'Cy']);

test.each<[string, [readonly string[], number], [readonly string[], number], readonly string[]]>([
  [
    'both new names are kept in their places',
    [['Eve', 'Ada', 'Ben', 'Cy'], 5],
    [['Ada', 'Ben', 'Dan', 'Cy'], 6],
    ['Eve', 'Ada', 'Ben', 'Dan', 'Cy'],
  ],
  ['a removal and a new name both count', [['Ada', 'Cy'], 5], [['Ada', 'Ben', 'Cy', 'Dan'], 6], ['Ada', 'Cy', 'Dan']],
  [
    'two pupils with the same name are kept apart',
    [['Ada', 'Ada', 'Ben', 'Cy'], 5],
    [['Ben', 'Cy'], 6],
    ['Ada', 'Ben', 'Cy'],
  ],
  ['at least two names remain', [['Ada'], 5], [['Cy'], 6], ['Ada', 'Cy']],
])('%s', (_, [one, first], [other, second], expected) => {
  const states = [changedList(ada, list(one), first), changedList(ada, list(other), second)] as const;
  expect(titles(mergedList(...states))).toEqual(expected);
  expect(mergedList(states[1], states[0])).toEqual(mergedList(...states));
});

test('a chosen colour theme is kept when the list is changed elsewhere', () => {
  const items = ada.list_value as object[];
  const themed = changedList(
    ada,
    { ...ada, style: 'sea', list_value: items.map((item) => ({ ...item, color: 'blue' })) },
    5,
  );
  for (const other of [list(['Ada', 'Ben', 'Cy'], { settings: { sound: 'harp' } }), list(['Cy', 'Ben', 'Ada'])]) {
    const changed = changedList(ada, other, 6);
    for (const merged of [mergedList(themed, changed), mergedList(changed, themed)]) {
      expect(merged.style).toBe('sea');
      expect((merged.list_value as { color: string }[]).map(({ color }) => color)).toEqual(['blue', 'blue', 'blue']);
    }
  }
});

test('a removed name is forgotten when the list changes a year later', () => {
  const without = changedList(ada, list(['Ada', 'Cy']), 5);
  const soon = changedList(without, list(['Ada', 'Cy', 'Dan']), YEAR);
  expect(titles(mergedList(soon, ada))).toEqual(['Ada', 'Cy', 'Dan']);
  expect(Object.keys(changedList(soon, list(['Ada', 'Cy']), 2 * YEAR).names as object)).toEqual([
    '1 Ada',
    '1 Cy',
    '1 Dan',
  ]);
});

test.each<[string, object]>([
  ['invalid dates', { dates: 'today', names: { '1 Ada': 'x', '1 Ben': null } }],
  ['invalid names', { list_value: [null, 5, { title: 7 }, { title: 'Dan' }] }],
  ['empty fields', { list_value: undefined, settings: null, names: [], dates: null }],
])('merging a list in which another program has left %s loses no name', (_, fields) => {
  const changed = changedList(ada, list(['Ada', 'Ben', 'Cy', 'Eve']), 5);
  expect(titles(mergedList(changed, list(['Ada'], fields)))).toEqual(
    expect.arrayContaining(['Ada', 'Ben', 'Cy', 'Eve']),
  );
});
