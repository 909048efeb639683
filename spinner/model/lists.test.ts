/*
 * Checks how lists are ordered, selected, changed and deleted, and how their texts survive
 * storage. The tests of the list functions start from the state that `lists()` builds and compare
 * the ids or dates that come out. Where a date matters, the test passes a small number as the
 * current time, so the result doesn't depend on the clock.
 */
import { expect, test } from 'vitest';
import { type Lists, livingLists, selectedList, withChanged, withDeleted, withSelected } from './lists.ts';
import type { SpinnerList } from './spinner-config.ts';
import { fromStored, removeHTMLTag, toStored } from './stored-text.ts';

/**
 * The modification date equals the id, so an unwanted change of it shows up as a different number.
 */
const list = (id: number, accessed: number, changes: Partial<SpinnerList> = {}) =>
  ({
    id,
    list_name: `list ${id}`,
    list_value: [],
    last_accessed_date: accessed,
    last_modified_date: id,
    ...changes,
  }) as unknown as SpinnerList;

/** List 1 was used last; list 3 is on the wheel. */
const lists = (selected = 3): Lists => ({
  spinnerList: [
    list(2, 20),
    list(1, 30),
    list(3, 10),
    list(4, 40, { is_deleted: true }),
    list(5, 50, { list_name: '' }),
  ],
  addEditSpinner: { selectedSpinnerListId: selected, isEdit: false, lastSelectedId: 1 },
});
const ids = (found: readonly SpinnerList[]) => found.map(({ id }) => id);

test('deleted and unnamed lists are hidden, and the most recently used list comes first', () => {
  expect(ids(livingLists(lists()))).toEqual([1, 2, 3]);
  // List 4 is deleted, so the selection falls back to the first living list.
  expect(selectedList(lists(4))?.id).toBe(1);
});

test('selecting a list moves it to the top without changing its modification date', () => {
  const chosen = withSelected(lists(), 2, false, 99);
  expect(ids(livingLists(chosen))).toEqual([2, 1, 3]);
  expect(selectedList(chosen)).toMatchObject({ id: 2, last_modified_date: 2 });
  // List 3 was on the wheel, so it is the one to return to, although list 1 was used more
  // recently.
  expect(chosen.addEditSpinner.lastSelectedId).toBe(3);
});

test.each([
  ['a changed list gets the current date', 99, 99],
  ['a changed list gets a later date than before, even if the clock was set back', 0, 2],
])('%s', (_, now, date) => {
  // The old modification date is 1. With the clock at 0, the new date is 2, not 0.
  const changed = withChanged(lists(), { ...list(1, 30), list_name: 'new' }, now);
  expect(changed.spinnerList.find(({ id }) => id === 1)).toMatchObject({ list_name: 'new', last_modified_date: date });
});

test('a deleted list is marked with a new date, and the wheel shows the list that was selected before it', () => {
  const editing = withSelected(lists(), 2, true, 60);
  const deleted = withDeleted(editing, 2, () => list(9, 9), 99);
  expect(deleted.spinnerList.find(({ id }) => id === 2)).toMatchObject({ is_deleted: true, last_modified_date: 99 });
  expect(selectedList(deleted)?.id).toBe(3);
});

test('deleting the last list creates a new one', () => {
  const only = { ...lists(), spinnerList: [list(1, 1)] };
  // `lastSelectedId` is 1, the deleted list itself, so the selection falls to the substitute.
  const deleted = withDeleted(only, 1, () => list(9, 9));
  expect(ids(livingLists(deleted))).toEqual([9]);
  expect(selectedList(deleted)?.id).toBe(9);
});

test('special characters are encoded in storage and shown as typed', () => {
  const name = 'f(x) < g(y); "&" > 3';
  const config = { spinnerList: [list(1, 1, { list_name: name, list_value: [{ title: name, color: 'red' }] })] };
  const stored = toStored(config);
  expect(stored.spinnerList![0]!.list_name).toBe('f%28x%29 &lt%3B g(y)%3B "&" &gt%3B 3');
  expect(fromStored(stored as never)).toEqual(config);
  expect(removeHTMLTag('<b>')).toBe('&lt%3Bb&gt%3B');
});
