import { dateOfChange, MAX_LISTS } from '#common';
import type { ListSelection, SpinnerConfig, SpinnerList } from './spinner-config.ts';

/** The lists and which one is on the wheel. */
export type Lists = Pick<SpinnerConfig, 'spinnerList' | 'addEditSpinner'>;

/** The lists that aren't deleted, the most recently used first. */
export function livingLists({ spinnerList }: Lists): SpinnerList[] {
  return spinnerList
    .filter((list) => list.list_name && !list.is_deleted)
    .sort((one, other) => other.last_accessed_date - one.last_accessed_date);
}

/** The list on the wheel; undefined only if there are no lists. */
export function selectedList(lists: Lists): SpinnerList | undefined {
  const living = livingLists(lists);
  return living.find((list) => list.id === lists.addEditSpinner.selectedSpinnerListId) ?? living[0];
}

export function isListLimitReached(lists: Lists): boolean {
  return livingLists(lists).length >= MAX_LISTS;
}

/** Puts a list on the wheel. This doesn't count as a change of the list. */
export function withSelected(lists: Lists, id: number, isEdit: boolean, now = Date.now()): Lists {
  return {
    addEditSpinner: { selectedSpinnerListId: id, isEdit, lastSelectedId: wayBack(lists, id) },
    spinnerList: lists.spinnerList.map((list) => (list.id === id ? { ...list, last_accessed_date: now } : list)),
  };
}

/** Returns the list to show if this one is deleted: the one that was selected before it. */
function wayBack(lists: Lists, id: number): number {
  const others = livingLists(lists).filter((list) => list.id !== id);
  const before = others.find((list) => list.id === lists.addEditSpinner.selectedSpinnerListId);
  return (before ?? others[0])?.id ?? id;
}

/** Saves a changed list. Its date is later than that of any older copy, even if the clock was set back. */
export function withChanged(lists: Lists, changed: SpinnerList, now = Date.now()): Lists {
  const dated: SpinnerList = {
    ...changed,
    last_accessed_date: now,
    last_modified_date: dateOfChange(changed.last_modified_date, now),
  };
  const isKnown = lists.spinnerList.some((list) => list.id === changed.id);
  return {
    ...lists,
    spinnerList: isKnown
      ? lists.spinnerList.map((list) => (list.id === changed.id ? dated : list))
      : [...lists.spinnerList, dated],
  };
}

/** Deletes a list and selects the one before it. If it was the last list, a substitute is added. */
export function withDeleted(lists: Lists, id: number, substitute: () => SpinnerList, now = Date.now()): Lists {
  const deleted = lists.spinnerList.find((list) => list.id === id);
  if (!deleted) return lists;
  let { spinnerList } = withChanged(lists, { ...deleted, is_deleted: true }, now);
  const living = livingLists({ ...lists, spinnerList });
  if (living.length === 0) {
    living.push(substitute());
    spinnerList = [...spinnerList, ...living];
  }
  const { lastSelectedId } = lists.addEditSpinner;
  const next = (living.find((list) => list.id === lastSelectedId) ?? living[0]!).id;
  const addEditSpinner: ListSelection = { selectedSpinnerListId: next, isEdit: false, lastSelectedId: next };
  return { spinnerList, addEditSpinner };
}
