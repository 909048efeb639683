/*
 * Checks how damaged stored records are repaired. The helpers build a valid record, each test
 * damages one part of it, and `repaired` or `lists` runs the validation with a fixed time and a
 * simple formatter. Comparing with the undamaged fields shows that a repair doesn't reach further
 * than it should.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import type { SpinnerConfig, SpinnerList } from './spinner-config.ts';
import type { SpinnerFormatter } from './spinner-formatter.ts';
import { validateData } from './validate-data.ts';

/**
 * Returns the message id as the text, or "Item 1" and so on if an index is passed.
 */
const formatter = {
  formatMessage: ({ id }: { id: string }, values?: { index: number }) => (values ? `Item ${values.index}` : id),
} as SpinnerFormatter;
/**
 * Serves as the id of a newly created list, which makes that id predictable.
 */
const NOW = 1000;

const item = (title: string, color = 'red') => ({ title, color });
/**
 * All values are valid. The sound differs from the default `none`, so an unwanted reset of the
 * settings would be noticed.
 */
const settings = {
  celebration: { fileName: 'none' },
  sound: { fileName: 'cheer' },
  spinDuration: 3,
  displaySelection: true,
  repeatSelection: true,
};
/**
 * `changes` comes last, so a field set to undefined there counts as missing.
 */
const list = (id: number, changes: object = {}) =>
  ({
    id,
    list_name: `list ${id}`,
    list_value: [item('a'), item('b')],
    last_accessed_date: id,
    settings,
    style: { id: '0' },
    ...changes,
  }) as SpinnerList;
const config = (spinnerList: unknown, changes: object = {}) => ({
  editWindow: 'Empty',
  addEditSpinner: { selectedSpinnerListId: 7, isEdit: false, lastSelectedId: 7 },
  spinnerList,
  ...changes,
});

// Keeps the reports of repairs out of the test output and records them for the last test. `void`
// matters: Vitest would call a function returned from `beforeEach` as a cleanup, and a spy is a
// function.
beforeEach(() => void vi.spyOn(console, 'log').mockImplementation(() => {}));
const repaired = (stored: unknown) => validateData(stored, formatter, NOW);
const lists = (stored: unknown) => repaired(config(stored)).data.spinnerList;

test('valid settings stay unchanged, including unknown fields', () => {
  // `_platform` and `deletedLists` have no rule in `validateData`, but must survive.
  const right = config([list(7)], { _platform: 'web', deletedLists: { 3: 4 } });
  expect(repaired(right)).toEqual({ data: right, status: 'unchanged' });
});

test.each<[string, object, Partial<SpinnerConfig>]>([
  ['a text instead of a number', { x: '5' }, { x: 50 }],
  ['a damaged new list', { newList: { titles: ['Ada', 5] } }, { newList: { list_name: '', titles: ['Ada', ''] } }],
  ['an unknown size', { zoomSize: 'full screen' }, { zoomSize: 'SMALL' }],
  [
    'no selection',
    { addEditSpinner: null },
    { addEditSpinner: { selectedSpinnerListId: 7, isEdit: false, lastSelectedId: 7 } },
  ],
])('stored settings are repaired: %s', (_, damage, result) => {
  expect(repaired(config([list(7)], damage))).toMatchObject({ status: 'updated', data: result });
});

test('without a usable list, a new one is created and selected', () => {
  // The cases are a missing value, a wrong type, an empty array, and entries that have neither a
  // name nor items.
  for (const none of [undefined, 'lists', [], [null, {}, { list_name: '', list_value: [] }]]) {
    const { spinnerList, addEditSpinner } = repaired(config(none)).data;
    expect(spinnerList).toMatchObject([
      { id: NOW, list_value: [item('Item 1', '#F0389F'), item('Item 2', '#F05E0C')] },
    ]);
    // The stored selection was 7. It is a valid number, but no list has that id any more, so it
    // has to be replaced.
    expect(addEditSpinner.selectedSpinnerListId).toBe(NOW);
  }
  expect(repaired(null).data.spinnerList).toHaveLength(1);
});

test('of 31 lists, the first 30 are kept and the first is selected', () => {
  // List 7 is among those kept, yet the selection moves to list 1, because shortening the lists
  // resets it in any case.
  const { data } = repaired(config(Array.from({ length: 31 }, (_, at) => list(at + 1))));
  expect([data.spinnerList.length, data.addEditSpinner.selectedSpinnerListId]).toEqual([30, 1]);
});

test('deleted lists don’t count towards the maximum number of lists', () => {
  // Lists 1 to 5 are deleted. That leaves 30 living ones, exactly the maximum, so all 35 stay.
  const all = Array.from({ length: 35 }, (_, at) => list(at + 1, { is_deleted: at < 5 }));
  expect(lists(all).map(({ id }) => id)).toEqual(all.map(({ id }) => id));
});

// The number in a default title counts the titles filled in, not the position: the fourth item
// becomes "Item 2". A list with too few items loses even the valid one.
test.each<[string, object, SpinnerList['list_value']]>([
  [
    'a single item is replaced by two new ones in the theme’s colours',
    { list_value: [item('a')], style: { id: '2' } },
    [item('Item 1', '#429BDF'), item('Item 2', '#9955C6')],
  ],
  [
    'invalid items are replaced by two new ones',
    { list_value: 'abc' },
    [item('Item 1', '#F0389F'), item('Item 2', '#F05E0C')],
  ],
  [
    'items without a title are numbered from 1',
    { list_value: [item('a'), item(''), item('c'), item('')] },
    [item('a'), item('Item 1'), item('c'), item('Item 2')],
  ],
  [
    'if one colour is missing, all items get new colours',
    { list_value: [item('a'), item('b', '')], style: { id: '1' } },
    [item('a', '#00A49A'), item('b', '#E19100')],
  ],
])('%s', (_, damage, items) => expect(lists([list(7, damage)])[0]!.list_value).toEqual(items));

test('each list without an id gets a unique one', () => {
  // The text '2' isn't accepted as an id. The first two lists get 1000 and 998, derived from their
  // positions, and the third keeps 3.
  const ids = lists([list(1, { id: undefined }), list(2, { id: '2' }), list(3)]).map(({ id }) => id);
  expect(new Set(ids).size).toBe(3);
});

test('only the invalid settings of a list are repaired, and an unknown sound is kept', () => {
  const [first, second] = lists([
    list(1, { settings: { ...settings, spinDuration: 2, displaySelection: 'yes', sound: { fileName: 'alarm' } } }),
    list(2, { settings: undefined }),
  ]);
  // A duration of 2 isn't among the choices and becomes 3, the default. The invalid
  // `displaySelection` turns off, whereas the second list, without any settings, gets the
  // defaults, where it is on.
  expect(first!.settings).toEqual({ ...settings, displaySelection: false, sound: { fileName: 'alarm' } });
  expect(second!.settings).toMatchObject({ displaySelection: true, sound: { fileName: 'none' } });
});

test('the log contains the place of a damaged entry, but no pupil’s name', () => {
  // The empty second title causes a report. Positions in the logged path count from 0.
  repaired(config([list(7, { list_value: [item('Ada Lovelace'), item('')] })]));
  const said = JSON.stringify(vi.mocked(console.log).mock.calls);
  expect(said).toContain('spinnerList.0.list_value.1.title');
  expect(said).not.toContain('Ada');
});
