import { expect, test } from 'vitest';
import { Classroom } from './classroom.fixture.ts';
import {
  type AppWindow,
  copyOf,
  type EngagementRecord,
  forCloud,
  forUser,
  mergeWithCloud,
  shownRecord,
  withoutWindows,
  withWrite,
} from './engagement-record.ts';

const window = (id: number, app: AppWindow['app'] = 'Spinner', userId = 'ada'): AppWindow => ({ app, id, userId });
const list = (id: number, changed: number, fields: object = {}) => ({
  id,
  list_name: `list ${id}`,
  last_modified_date: changed,
  last_accessed_date: changed,
  ...fields,
});
const idsOf = (record: EngagementRecord) => copyOf(record, 'Spinner', 'ada')?.spinnerList?.map(({ id }) => id);

test('two teachers on two computers lose nothing, whatever happens', () => {
  const faults = Array.from({ length: 600 }, (_, seed) => {
    const classroom = new Classroom(seed);
    classroom.run(60);
    return classroom.findFaults().map((fault) => `seed ${seed}: ${fault}`);
  });
  expect(faults.flat()).toEqual([]);
});

test('a window changes its own settings only, and no other teacher sees them', () => {
  const opened = forUser({ users: { 'ada@school': {} } }, 'ada');
  const sent = { spinner: { 1: { spinnerList: [list(10, 11)] }, 2: { spinnerList: [list(20, 21)] } }, user_id: 'ben' };
  const record = withWrite(opened, { ...sent, annotate: { doNotRemind: true } }, window(1));
  expect(record.spinner).toEqual({ 1: sent.spinner[1] });
  expect(idsOf(record)).toEqual([10]);
  const bens = shownRecord(forUser(record, 'ben'));
  expect(bens).toEqual({ users: { 'ada@school': {} }, annotate: { doNotRemind: true }, spinner: {}, timer: {} });
  // Her window was still open when she had signed out.
  const late = withWrite(forUser(record, 'ben'), { spinnerLocalOnly: { spinnerList: [list(30, 31)] } }, window(1));
  expect(late.spinner).toEqual({});
  expect(idsOf(forUser(late, 'ada'))).toEqual([30, 10]);
});

test('other pages change what is theirs, and no settings', () => {
  const record = withWrite({}, { spinnerLocalOnly: { spinnerList: [list(10, 11)] } }, { ...window(1), userId: '' });
  expect(withWrite(record, { spinner: {}, spinnerLocalOnly: {}, annotate: { doNotRemind: true } })).toEqual({
    ...record,
    annotate: { doNotRemind: true },
  });
  expect(withoutWindows(record, 'Spinner')).toEqual({ ...record, spinner: {} });
});

test('a list that is being made stays until its own window is done with it', () => {
  const write = (record: EngagementRecord, id: number, _updatedTime: number, newList?: object) =>
    withWrite(record, { spinner: { [id]: { _updatedTime, newList } } }, { ...window(id), userId: '' });
  const newList = { list_name: 'Class 4b', titles: ['Ada'] };
  const begun = write(write({}, 1, 1, newList), 2, 2);
  expect(copyOf(begun, 'Spinner', '')).toMatchObject({ _updatedTime: 2, newList });
  expect(begun.spinner?.[2]?.newList).toBeUndefined();
  expect(copyOf(write(begun, 1, 3), 'Spinner', '')?.newList).toBeUndefined();
});

test.each([
  ['the later change holds', [list(1, 5)], [list(1, 6, { new: true })], [list(1, 6, { new: true })]],
  ['on equal dates what is stored stays', [list(1, 5)], [list(1, 5, { new: true })], [list(1, 5)]],
  ['a missing date loses nothing', [list(1, 5)], [{ id: 2, list_name: 'b' }], [list(1, 5), { id: 2, list_name: 'b' }]],
  [
    'choosing a list is remembered',
    [list(1, 5)],
    [list(1, 4, { last_accessed_date: 9 })],
    [list(1, 5, { last_accessed_date: 9 })],
  ],
  ['a deleted list goes', [list(1, 5), list(2, 5)], [list(1, 6, { is_deleted: true })], [list(2, 5)]],
  ['what was changed after the deletion stays', [list(1, 7)], [list(1, 6, { is_deleted: true })], [list(1, 7)]],
  [
    'unfinished and damaged lists are left out',
    [list(1, 5)],
    [{ id: 3, list_name: '' }, null, { list_name: 'c' }],
    [list(1, 5)],
  ],
])('%s', (_, stored, incoming, merged) => {
  const first = withWrite({ user_id: 'ada' }, { spinner: { 1: { spinnerList: stored } } }, window(1));
  const second = withWrite(first, { spinner: { 2: { spinnerList: incoming as typeof stored } } }, window(2));
  expect(copyOf(second, 'Spinner', 'ada')?.spinnerList).toMatchObject(merged);
});

test('the cloud gets the thirty lists that were used last, and the copy keeps them all', () => {
  const copy = { spinnerList: Array.from({ length: 35 }, (_, index) => list(index + 1, 100 + index)) };
  const merged = mergeWithCloud('Spinner', undefined, copy);
  expect(merged.spinnerList).toHaveLength(35);
  expect(forCloud('Spinner', merged).spinnerList?.map(({ id }) => id)).toEqual(
    Array.from({ length: 30 }, (_, index) => 35 - index),
  );
});

test.each([
  ['the newest hold', { _updatedTime: 5, face: 'dial' }, { _updatedTime: 6, face: 'ring' }, 'ring'],
  ['on equal dates those of the cloud', { _updatedTime: 5, face: 'dial' }, { _updatedTime: 5, face: 'ring' }, 'dial'],
  [
    'untouched defaults are older',
    { _updatedTime: 9, _createdTime: 9, face: 'dial' },
    { _updatedTime: 6, face: 'ring' },
    'ring',
  ],
  ['without any in the cloud the copy', undefined, { face: 'ring' }, 'ring'],
])("of the Timer's settings %s", (_, cloud, copy, face) => {
  expect(mergeWithCloud('Timer', cloud, copy).face).toBe(face);
});
