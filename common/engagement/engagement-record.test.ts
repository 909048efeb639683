/*
 * Checks the rules by which windows, teachers and computers share one engagement record. The first
 * test searches for losses with the random simulation; the others pin down single rules with small
 * records made by hand. These go through `withWrite`, as a window's changes do, or through
 * `mergeWithCloud`. The dates are small numbers, so it's easy to see which change is later.
 */
import { expect, test } from 'vitest';
import type { AppSettings } from './app-settings.ts';
import { Classroom } from './classroom.fixture.ts';
import {
  type AppWindow,
  copyOf,
  datedChange,
  type EngagementRecord,
  forCloud,
  forUser,
  mergeWithCloud,
  shownRecord,
  withoutWindows,
  withWrite,
} from './engagement-record.ts';

/**
 * Belongs to `ada`. Tests without a signed-in teacher replace `userId` by an empty string, which
 * matches a record without `user_id`.
 */
const window = (id: number): AppWindow => ({ app: 'Spinner', id, userId: 'ada' });
const list = (id: number, changed: number, fields: object = {}) => ({
  id,
  list_name: `list ${id}`,
  last_modified_date: changed,
  last_accessed_date: changed,
  ...fields,
});
/**
 * Finds the copy in the record's own fields or in `copiesOfOthers`, so it also works while another
 * teacher is signed in.
 */
const idsOf = (record: EngagementRecord) => copyOf(record, 'Spinner', 'ada')?.spinnerList?.map(({ id }) => id);

test('two teachers on two computers lose no data in any random sequence of actions', () => {
  // Seeds 0 to 599, of which the 150 divisible by 4 include the old program. The seed in the
  // message tells which run to repeat.
  const faults = Array.from({ length: 600 }, (_, seed) => {
    const classroom = new Classroom(seed);
    classroom.run(60);
    return classroom.findFaults().map((fault) => `seed ${seed}: ${fault}`);
  });
  expect(faults.flat()).toEqual([]);
});

test("a window changes only its own settings, and other teachers don't see them", () => {
  const opened = forUser({ users: { 'ada@school': {} } }, 'ada');
  // The patch also carries an entry for window 2 and another `user_id`. Neither may get into the
  // record, but `annotate` may, as no micro-app uses it.
  const sent = { spinner: { 1: { spinnerList: [list(10, 11)] }, 2: { spinnerList: [list(20, 21)] } }, user_id: 'ben' };
  const record = withWrite(opened, { ...sent, annotate: { doNotRemind: true } }, window(1));
  expect(record.spinner).toEqual({ 1: sent.spinner[1] });
  expect(idsOf(record)).toEqual([10]);
  const bens = shownRecord(forUser(record, 'ben'));
  expect(bens).toEqual({ users: { 'ada@school': {} }, annotate: { doNotRemind: true }, spinner: {}, timer: {} });
  // Her window is still open after she has signed out.
  const late = withWrite(forUser(record, 'ben'), { spinnerLocalOnly: { spinnerList: [list(30, 31)] } }, window(1));
  // The late change reaches only the copy that was put aside for `ada`, where list 30 joins list
  // 10.
  expect(late.spinner).toEqual({});
  expect(idsOf(forUser(late, 'ada'))).toEqual([30, 10]);
});

test("pages other than app windows can't change the settings of an app", () => {
  const record = withWrite({}, { spinnerLocalOnly: { spinnerList: [list(10, 11)] } }, { ...window(1), userId: '' });
  expect(withWrite(record, { spinner: {}, spinnerLocalOnly: {}, annotate: { doNotRemind: true } })).toEqual({
    ...record,
    annotate: { doNotRemind: true },
  });
  expect(withoutWindows(record, 'Spinner')).toEqual({ ...record, spinner: {} });
});

test('the draft of a list editor is kept until its own window discards it', () => {
  const write = (record: EngagementRecord, id: number, _updatedTime: number, drafts?: AppSettings['drafts']) =>
    withWrite(record, { spinner: { [id]: { _updatedTime, drafts } } }, { ...window(id), userId: '' });
  const [seven, eight] = [
    { date: 1, written: { titles: ['Ada'] } },
    { date: 2, written: { titles: ['Ben'] } },
  ];
  // Window 3 sends no drafts at all, which must not discard those of windows 1 and 2.
  const begun = write(write(write({}, 1, 1, { 7: seven }), 2, 2, { 8: eight }), 3, 3);
  expect(copyOf(begun, 'Spinner', '')?.drafts).toEqual({ 7: seven, 8: eight });
  // A date without `written` discards the draft. The entry stays as a marker, so that its date 4
  // beats the draft's date 1 in the older copy below.
  const closed = write(begun, 1, 4, { 7: { date: 4 } });
  expect(copyOf(closed, 'Spinner', '')?.drafts).toEqual({ 7: { date: 4 }, 8: eight });
  // An older copy doesn't restore it.
  const cloud = copyOf(begun, 'Spinner', '');
  expect(mergeWithCloud('Spinner', cloud, copyOf(closed, 'Spinner', '')!).drafts).toEqual({ 7: { date: 4 }, 8: eight });
});

test.each([
  ['the later change is kept', [list(1, 5)], [list(1, 6, { new: true })], [list(1, 6, { new: true })]],
  ['with equal dates, the stored list is kept', [list(1, 5)], [list(1, 5, { new: true })], [list(1, 5)]],
  ['a list without a date is kept', [list(1, 5)], [{ id: 2, list_name: 'b' }], [list(1, 5), { id: 2, list_name: 'b' }]],
  [
    'the date of last use is updated',
    [list(1, 5)],
    [list(1, 4, { last_accessed_date: 9 })],
    [list(1, 5, { last_accessed_date: 9 })],
  ],
  ['a deleted list is removed', [list(1, 5), list(2, 5)], [list(1, 6, { is_deleted: true })], [list(2, 5)]],
  ['a list changed after its deletion is kept', [list(1, 7)], [list(1, 6, { is_deleted: true })], [list(1, 7)]],
  [
    'unfinished and damaged lists are left out',
    [list(1, 5)],
    [{ id: 3, list_name: '' }, null, { list_name: 'c' }],
    [list(1, 5)],
  ],
])('%s', (_, stored, incoming, merged) => {
  // The two sets of lists arrive as writes from two windows of the same teacher, first the stored
  // one, then the incoming one.
  const first = withWrite({ user_id: 'ada' }, { spinner: { 1: { spinnerList: stored } } }, window(1));
  const second = withWrite(first, { spinner: { 2: { spinnerList: incoming as typeof stored } } }, window(2));
  // `toMatchObject` checks the number and order of the lists, but allows additional fields in
  // them.
  expect(copyOf(second, 'Spinner', 'ada')?.spinnerList).toMatchObject(merged);
});

test('the cloud gets the 30 most recently used lists, and the local copy keeps all', () => {
  // List 1 was last used at 100 and list 35 at 134, so the 30 latest are 35 down to 6, and lists 1
  // to 5 stay local.
  const copy = { spinnerList: Array.from({ length: 35 }, (_, index) => list(index + 1, 100 + index)) };
  const merged = mergeWithCloud('Spinner', undefined, copy);
  expect(merged.spinnerList).toHaveLength(35);
  expect(forCloud('Spinner', merged).spinnerList?.map(({ id }) => id)).toEqual(
    Array.from({ length: 30 }, (_, index) => 35 - index),
  );
});

test('of a merged list with over 50 names, the local copy keeps all, and windows and the cloud get the first 50', () => {
  const titles = (prefix: string) => Array.from({ length: 30 }, (_, at) => ({ title: `${prefix} ${at}` }));
  const before = { spinnerList: [list(1, 5, { list_value: titles('Ada') })] };
  // Both windows start from the same 30 names and add 20 of their own, at dates 10 and 11. Neither
  // exceeds 50, but merged they have 30 + 20 + 20 = 70.
  const records = ['Ben', 'Cy'].map((name, at) => {
    const list_value = [...titles('Ada'), ...titles(name).slice(0, 20)];
    const changed = datedChange('Spinner', before, { spinnerList: [list(1, 5, { list_value })] }, 10 + at);
    return { spinner: { [at]: changed } };
  });
  const record = records.reduce<EngagementRecord>((all, patch, at) => withWrite(all, patch, window(at)), {
    user_id: 'ada',
  });
  const copy = copyOf(record, 'Spinner', 'ada')!;
  expect(copy.spinnerList?.[0]?.list_value).toHaveLength(70);
  const [up, shown] = [forCloud('Spinner', copy), shownRecord(record).spinnerLocalOnly!];
  for (const { spinnerList } of [up, shown]) expect(spinnerList?.[0]?.list_value).toHaveLength(50);
  // Names beyond the cloud's limit don't count as removed.
  expect(mergeWithCloud('Spinner', up, copy).spinnerList?.[0]?.list_value).toHaveLength(70);
  const fewer = {
    spinnerList: [{ ...up.spinnerList![0]!, list_value: (up.spinnerList![0]!.list_value as object[]).slice(1) }],
  };
  // Compared with the cloud's 50 names, just one is gone. The 20 that were cut off are in neither
  // state and don't count as removed, so 70 - 1 = 69 remain.
  const changed = datedChange('Spinner', up, fewer, 20);
  expect(mergeWithCloud('Spinner', changed, copy).spinnerList?.[0]?.list_value).toHaveLength(69);
});

test.each([
  ['the newest are used', { _updatedTime: 5, face: 'dial' }, { _updatedTime: 6, face: 'ring' }, 'ring'],
  [
    'with equal dates, those of the cloud are used',
    { _updatedTime: 5, face: 'dial' },
    { _updatedTime: 5, face: 'ring' },
    'dial',
  ],
  [
    'unchanged defaults count as older',
    { _updatedTime: 9, _createdTime: 9, face: 'dial' },
    { _updatedTime: 6, face: 'ring' },
    'ring',
  ],
  ['without any in the cloud, the local copy is used', undefined, { face: 'ring' }, 'ring'],
])("merging the Timer's settings: %s", (_, cloud, copy, face) => {
  // In the third case, the cloud's equal dates of 9 count as 0, so the copy's 6 is later.
  expect(mergeWithCloud('Timer', cloud, copy).face).toBe(face);
});
