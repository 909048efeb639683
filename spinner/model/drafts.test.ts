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
    'who was added elsewhere stays',
    ['Ada', 'Ben'],
    ['Ada', 'Ben', 'Cy'],
    ['Ada', 'Dan', 'Ben'],
    ['Ada', 'Dan', 'Ben', 'Cy'],
  ],
  [
    'who was removed here goes',
    ['Ada', 'Max (7b)', 'Ben'],
    ['Ada', 'Ben'],
    ['Ada', 'Max (7b)', 'Ben', 'Cy'],
    ['Ada', 'Ben', 'Cy'],
  ],
  [
    'who was removed elsewhere goes too',
    ['Ada', 'Ben', 'Cy'],
    ['Ada', 'Ben', 'Cy', 'Dan'],
    ['Ada', 'Cy'],
    ['Ada', 'Cy', 'Dan'],
  ],
  ['in a full list nobody is removed', many, [...many, 'x', 'y'], [...many, 'Cy'], [...many, 'Cy', 'x']],
])('an editor goes on where it was closed: %s', (_, opened, written, now, expected) => {
  const names = Object.fromEntries(opened.filter((title) => !now.includes(title)).map((title) => [`1 ${title}`, -5]));
  const current = { ...list(now, 'Class 7b'), names, last_modified_date: 9 };
  const { list_name, list_value } = resumed(
    current,
    { list_name: '7b', titles: written },
    { list_name: '7b', titles: [...opened] },
  ).list;
  expect([list_name, list_value.map(({ title }) => title).sort()]).toEqual(['Class 7b', [...expected].sort()]);
});

test('an editor that goes on in a full list says how many of its names found no room', () => {
  const opened = { list_name: '7b', titles: many };
  const written = { list_name: '7b', titles: [...many, 'x', 'y'] };
  expect(resumed(list([...many, 'Cy']), written, opened).leftOut).toBe(1);
});

test('the editor opens that was written in last, unless its list is gone', () => {
  const written = { list_name: '7b', titles: [] };
  const drafts = { 7: { date: 1, written, opened: written }, 8: { date: 3, written, opened: written }, 9: { date: 2 } };
  expect(unfinishedList(drafts, [list(['Ada'])])).toBe(7);
  expect(unfinishedList(withDraft(drafts, '7', {}), [list(['Ada'])])).toBeUndefined();
  expect(unfinishedList(withDraft(drafts, '10', { written }), [])).toBe(10);
});

test('what another program keeps among the drafts opens no editor, and stops none', () => {
  vi.spyOn(console, 'log').mockReturnValue();
  const written = { list_name: '7b', titles: [] };
  const { data } = repairBy(draftsRule, {
    10: { date: 1, written },
    '010': { date: 2, written },
    x: { date: 3, written },
  });
  expect(unfinishedList(data, [])).toBe(10);
});
