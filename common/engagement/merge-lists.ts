import { type AppSettings, type DatedList, dateOfChange, newerOf } from './app-settings.ts';
import { MAX_ITEMS, MAX_LISTS } from './limits.ts';
import { REMEMBERED } from './list-names.ts';
import { changedList, mergedList } from './merge-list.ts';

/**
 * Merges two states of a teacher's lists, list by list and part by part. The later change wins. A deletion is a change
 * of the whole list. All other fields come from the newer state.
 */
export function mergeLists(stored: AppSettings | undefined, incoming: AppSettings): AppSettings {
  const states = statesOf(stored ?? {});
  for (const [id, state] of statesOf(incoming)) {
    const known = states.get(id);
    states.set(id, known ? later(known, state) : state);
  }
  const living = [...states.values()].flatMap(({ list }) => list ?? []);
  const deleted = [...states].filter(([, { list }]) => !list).map(([id, { date }]) => [id, date]);
  return {
    ...newerOf(stored, incoming),
    spinnerList: living.sort((one, other) => (other.last_accessed_date ?? 0) - (one.last_accessed_date ?? 0)),
    deletedLists: Object.fromEntries(deleted),
    drafts: mergeDrafts(stored?.drafts, incoming.drafts),
  };
}

/** Keeps the input of each editor until it is closed, whatever other windows do. The later state wins. */
function mergeDrafts(stored: AppSettings['drafts'], incoming: AppSettings['drafts']): AppSettings['drafts'] {
  const later = Object.entries(incoming ?? {}).filter(([id, draft]) => draft?.date > (stored?.[id]?.date ?? 0));
  const drafts = Object.entries({ ...stored, ...Object.fromEntries(later) });
  const latest = Math.max(...drafts.map(([, draft]) => draft?.date ?? 0));
  return Object.fromEntries(drafts.filter(([, draft]) => draft?.written || latest - draft?.date < REMEMBERED));
}

/** Merges the lists with those in the cloud. The default lists are kept only if there are no others. */
export function mergeListsWithCloud(cloud: AppSettings | undefined, copy: AppSettings): AppSettings {
  const merged = mergeLists(cloud, copy);
  const inCloud = new Set([...statesOf(cloud ?? {}).values()].map(({ list }) => list?.id));
  const lists = merged.spinnerList ?? [];
  if (!lists.some(({ id }) => inCloud.has(id))) return merged;
  return { ...merged, spinnerList: lists.filter((list) => inCloud.has(list.id) || hasBeenChanged(list)) };
}

/** Returns a window's lists after a change, with dates for what has changed in them. */
export function changedLists(before: AppSettings, after: AppSettings, now: number): AppSettings {
  const known = new Map(before.spinnerList?.map((list) => [list.id, list]));
  const spinnerList = after.spinnerList?.map((list) => changedList(known.get(list.id), list, now));
  return { ...after, spinnerList, _updatedTime: dateOfChange(before._updatedTime, now) };
}

/**
 * Returns the part of a teacher's copy that the cloud and the windows get: the lists that she used last, each with its
 * first names.
 */
export function withinLimit(copy: AppSettings): AppSettings {
  return { ...copy, spinnerList: copy.spinnerList?.slice(0, MAX_LISTS).map(withFirstItems) };
}

function withFirstItems(list: DatedList): DatedList {
  const { list_value } = list;
  const isLonger = Array.isArray(list_value) && list_value.length > MAX_ITEMS;
  return isLonger ? { ...list, list_value: list_value.slice(0, MAX_ITEMS) } : list;
}

/** When a list was last changed, and its content; undefined if it was deleted. */
interface ListState {
  readonly date: number;
  readonly list?: DatedList;
}

/** Skips lists without a name, which are still being created, and lists without an id. */
function statesOf({ spinnerList, deletedLists }: AppSettings): Map<string, ListState> {
  const states = new Map<string, ListState>();
  const take = (id: unknown, state: ListState) => {
    const known = states.get(String(id));
    if (!known || state.date > known.date) states.set(String(id), state);
  };
  for (const list of Array.isArray(spinnerList) ? (spinnerList as (DatedList | null)[]) : []) {
    if (!list?.id) continue;
    const date = list.last_modified_date ?? 0;
    if (list.is_deleted) take(list.id, { date });
    else if (list.list_name) take(list.id, { date, list });
  }
  for (const [id, date] of Object.entries(deletedLists ?? {})) take(id, { date });
  return states;
}

function later(stored: ListState, incoming: ListState): ListState {
  if (!stored.list || !incoming.list) return incoming.date > stored.date ? incoming : stored;
  const list = mergedList(stored.list, incoming.list);
  const accessed = [stored, incoming].map((state) => state.list?.last_accessed_date ?? 0);
  return {
    date: Math.max(stored.date, incoming.date),
    list: { ...list, last_accessed_date: Math.max(...accessed) },
  };
}

/** A list's id is the time when it was created. */
function hasBeenChanged({ id, last_modified_date = 0 }: DatedList): boolean {
  return last_modified_date > id;
}
