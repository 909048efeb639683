import { changedList, type DatedList, dateOfChange, MAX_ITEMS, mergedList } from '#common';
import { anyText, isRecord, list, number, optional, type Rule, record } from '#webcommon';
import type { NewList, SpinnerItem, SpinnerList } from './spinner-config.ts';
import { fromStored, toStored } from './stored-text.ts';
import { colored } from './themes.ts';

/**
 * The unfinished contents of the list editors in all windows. The key is the list's id and, for an existing list, the
 * window's id after it: several windows can edit the same list.
 */
export type Drafts = Readonly<Record<string, StoredDraft>>;

export interface StoredDraft {
  /** Time of the last change. When two versions are merged, the later one wins. */
  date: number;
  /** What the teacher has written. Missing once the editor has closed. */
  written?: NewList;
  /** The list when the editor was opened. Missing for a new list. */
  opened?: NewList;
}

export function contentOf({ list_name, list_value }: SpinnerList): NewList {
  return { list_name, titles: list_value.map(({ title }) => title) };
}

export function draftKey(listId: number, windowId?: number): string {
  return windowId === undefined ? `${listId}` : `${listId}/${windowId}`;
}

export function withDraft(drafts: Drafts, key: string, draft: Omit<StoredDraft, 'date'>): Drafts {
  return { ...drafts, [key]: { ...draft, date: dateOfChange(drafts[key]?.date) } };
}

/** Id of the list whose draft was changed last. Drafts of deleted lists don't count. */
export function unfinishedList(drafts: Drafts, lists: readonly SpinnerList[]): number | undefined {
  const isThere = (key: string) => lists.some(({ id }) => id === listIdIn(key));
  const latest = unfinished(drafts).findLast((key) => !drafts[key]!.opened || isThere(key));
  return latest === undefined ? undefined : listIdIn(latest);
}

/** Id of the new list whose draft was changed last. */
export function unfinishedNewList(drafts: Drafts, lists: readonly SpinnerList[]): number | undefined {
  const ids = unfinished(drafts).filter((key) => !drafts[key]!.opened);
  return ids.map(listIdIn).findLast((id) => !lists.some((list) => list.id === id));
}

/** Keys of the drafts of a list, latest last. */
export function draftsOfList(drafts: Drafts, listId: number): string[] {
  return unfinished(drafts).filter((key) => listIdIn(key) === listId);
}

function unfinished(drafts: Drafts): string[] {
  const keys = Object.keys(drafts).filter((key) => drafts[key]!.written);
  return keys.sort((one, other) => drafts[one]!.date - drafts[other]!.date);
}

function listIdIn(key: string): number {
  return Number(key.split('/')[0]);
}

/**
 * Applies the teacher's changes from an earlier editor to the current list, which may have changed in another window.
 * If that makes too many items, the last of her additions are left out.
 */
export function resumed(now: SpinnerList, written: NewList, opened: NewList): { list: SpinnerList; leftOut: number } {
  const current = stored(now);
  const before = { ...stored(withContent(now, opened)), dates: undefined, names: undefined, last_modified_date: 1 };
  const changed = changedList(before, stored(withContent(now, written)), dateOfChange(now.last_modified_date));
  const { list_name, list_value } = shown(mergedList(current, changed));
  const there = new Set(now.list_value.map(({ title }) => title));
  const added = list_value.filter(({ title }) => !there.has(title));
  const leftOut = Math.max(0, list_value.length - MAX_ITEMS);
  const tooMany = new Set(added.slice(added.length - leftOut));
  const items = list_value.filter((item) => !tooMany.has(item));
  return { list: { ...now, list_name, list_value: colored(items, now.style.id) }, leftOut };
}

function withContent(list: SpinnerList, { list_name, titles }: NewList): SpinnerList {
  return { ...list, list_name, list_value: titles.map((title): SpinnerItem => ({ title, color: '' })) };
}

const stored = (list: SpinnerList) => toStored({ spinnerList: [list] }).spinnerList![0] as unknown as DatedList;
const shown = (list: DatedList) => fromStored({ spinnerList: [list] } as never).spinnerList[0]!;

export const newList: Rule<NewList> = record<NewList>(
  { list_name: anyText(''), titles: list(() => anyText(''), []) },
  () => ({ list_name: '', titles: [] }),
);

/** Validates stored drafts and drops entries with unknown keys. */
export const drafts: Rule<Drafts> = (value, place) => {
  if (!isRecord(value)) {
    place.report();
    return {};
  }
  const draft = record<StoredDraft>(
    { date: number(0), written: optional(newList), opened: optional(newList) },
    { date: 0 },
  );
  const known = Object.entries(value).filter(([key]) => isDraftKey(key));
  return Object.fromEntries(known.map(([key, entry]) => [key, draft(entry, place.at(key))]));
};

function isDraftKey(key: string): boolean {
  const ids = key.split('/');
  return ids.length <= 2 && ids.every((id) => Number.isSafeInteger(Number(id)) && `${Number(id)}` === id);
}
