import { expect, test, vi } from 'vitest';
import { repairBy } from '#webcommon';
import { drafts as draftsRule, resumed, unfinishedList, withDraft } from './drafts.ts';
import type { SpinnerList } from './spinner-config.ts';

const list = (titles: readonly string[], list_name = '7b') =>
  ({ id: 7, list_name, list_value: titles.map((title) => ({ title, color: '' })), style: { id: '0' } }) as SpinnerList;
const many = Array.from({ length: 48 }, (_, at) => `pupil ${at}`);

test.each<[string, readonly string[], string[], readonly string[], readonly string[]]>([
  ['nothing else has changed', ['Ada', 'Ben'], ['Ada', 'Max (7b)', ''], ['Ada', 'Ben'], ['Ada', 'Max (7b)', '']],
  [
    'a name added elsewhere stays',
    ['Ada', 'Ben'],
    ['Ada', 'Ben', 'Cy'],
    ['Ada', 'Dan', 'Ben'],
    ['Ada', 'Dan', 'Ben', 'Cy'],
  ],
  [
    'a name removed in the editor is removed',
    ['Ada', 'Max (7b)', 'Ben'],
    ['Ada', 'Ben'],
    ['Ada', 'Max (7b)', 'Ben', 'Cy'],
    ['Ada', 'Ben', 'Cy'],
  ],
  [
    'a name removed elsewhere is removed',
    ['Ada', 'Ben', 'Cy'],
    ['Ada', 'Ben', 'Cy', 'Dan'],
    ['Ada', 'Cy'],
    ['Ada', 'Cy', 'Dan'],
  ],
  ['a full list loses no names', many, [...many, 'x', 'y'], [...many, 'Cy'], [...many, 'Cy', 'x']],
])('an unfinished edit is merged into the current list: %s', (_, opened, written, now, expected) => {
  const names = Object.fromEntries(opened.filter((title) => !now.includes(title)).map((title) => [`1 ${title}`, -5]));
  const current = { ...list(now, 'Class 7b'), names, last_modified_date: 9 };
  const { list_name, list_value } = resumed(
    current,
    { list_name: '7b', titles: written },
    { list_name: '7b', titles: [...opened] },
  ).list;
  expect([list_name, list_value.map(({ title }) => title).sort()]).toEqual(['Class 7b', [...expected].sort()]);
});

test('a reopened editor reports how many of its names don’t fit into the full list', () => {
  const opened = { list_name: '7b', titles: many };
  const written = { list_name: '7b', titles: [...many, 'x', 'y'] };
  expect(resumed(list([...many, 'Cy']), written, opened).leftOut).toBe(1);
});

test('the editor reopens the list that was edited last, unless that was deleted', () => {
  const written = { list_name: '7b', titles: [] };
  const drafts = { 7: { date: 1, written, opened: written }, 8: { date: 3, written, opened: written }, 9: { date: 2 } };
  expect(unfinishedList(drafts, [list(['Ada'])])).toBe(7);
  expect(unfinishedList(withDraft(drafts, '7', {}), [list(['Ada'])])).toBeUndefined();
  expect(unfinishedList(withDraft(drafts, '10', { written }), [])).toBe(10);
});

test('unknown entries among the unfinished lists are ignored', () => {
  vi.spyOn(console, 'log').mockReturnValue();
  const written = { list_name: '7b', titles: [] };
  const { data } = repairBy(draftsRule, {
    10: { date: 1, written },
    '010': { date: 2, written },
    x: { date: 3, written },
  });
  expect(unfinishedList(data, [])).toBe(10);
});
