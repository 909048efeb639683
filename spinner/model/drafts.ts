import { changedList, type DatedList, dateOfChange, MAX_ITEMS, mergedList } from '#common';
import { anyText, isRecord, list, number, optional, type Rule, record } from '#webcommon';
import type { NewList, SpinnerItem, SpinnerList } from './spinner-config.ts';
import { fromStored, toStored } from './stored-text.ts';
import { colored } from './themes.ts';

/** What the list editors of all windows hold, by their list's id. */
export type Drafts = Readonly<Record<string, StoredDraft>>;

export interface StoredDraft {
  /** Of the last change. Where two states meet, the later one counts. */
  date: number;
  /** Missing once the editor was closed. */
  written?: NewList;
  /** The list as it was when the editor opened; missing for one that is only being made. */
  opened?: NewList;
}

export function contentOf({ list_name, list_value }: SpinnerList): NewList {
  return { list_name, titles: list_value.map(({ title }) => title) };
}

export function withDraft(drafts: Drafts, id: number, draft: Omit<StoredDraft, 'date'>): Drafts {
  return { ...drafts, [id]: { ...draft, date: dateOfChange(drafts[id]?.date) } };
}

/** The list that was written last and not finished. One that was deleted meanwhile needs no editor. */
export function unfinishedList(drafts: Drafts, lists: readonly SpinnerList[]): number | undefined {
  const ids = Object.keys(drafts).map(Number);
  const unfinished = ids.filter(
    (id) => drafts[id]!.written && (!drafts[id]!.opened || lists.some((list) => list.id === id)),
  );
  return unfinished.sort((one, other) => drafts[other]!.date - drafts[one]!.date)[0];
}

/**
 * The list as it is by now with what the teacher had changed in its editor: whoever was added elsewhere meanwhile stays.
 * Where that makes too many, her own additions give way.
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

/** What is no draft is dropped. */
export const drafts: Rule<Drafts> = (value, place) => {
  if (!isRecord(value)) {
    place.report();
    return {};
  }
  const draft = record<StoredDraft>(
    { date: number(0), written: optional(newList), opened: optional(newList) },
    { date: 0 },
  );
  const known = Object.entries(value).filter(([id]) => Number.isSafeInteger(Number(id)) && `${Number(id)}` === id);
  return Object.fromEntries(known.map(([id, entry]) => [id, draft(entry, place.at(id))]));
};
