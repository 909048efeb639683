import { type AppSettings, type DatedList, newerOf } from './app-settings.ts';
import { MAX_LISTS } from './limits.ts';

/**
 * Brings two states of a teacher's lists together, list by list: the later change holds, and a deletion is a change. On
 * equal dates what is stored stays. The fields beside the lists come whole from the newer state.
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
  };
}

/** The same with the cloud's state. The lists with which every teacher begins are worth keeping only where nothing is. */
export function mergeListsWithCloud(cloud: AppSettings | undefined, copy: AppSettings): AppSettings {
  const merged = mergeLists(cloud, copy);
  const inCloud = new Set([...statesOf(cloud ?? {}).values()].map(({ list }) => list?.id));
  const lists = merged.spinnerList ?? [];
  if (!lists.some(({ id }) => inCloud.has(id))) return merged;
  return { ...merged, spinnerList: lists.filter((list) => inCloud.has(list.id) || hasBeenChanged(list)) };
}

/** What the cloud and the windows get of a teacher's copy: the lists that she used last. */
export function withinLimit(copy: AppSettings): AppSettings {
  return { ...copy, spinnerList: copy.spinnerList?.slice(0, MAX_LISTS) };
}

/** When a list changed last, and what it is since then; nothing once it was deleted. */
interface ListState {
  readonly date: number;
  readonly list?: DatedList;
}

/** A list without a name is only being made, and one without an id can't be told from others. */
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
  const { date, list } = incoming.date > stored.date ? incoming : stored;
  if (!list) return { date };
  const accessed = [stored, incoming].map((state) => state.list?.last_accessed_date ?? 0);
  return { date, list: { ...list, last_accessed_date: Math.max(...accessed) } };
}

/** A list's id is the time at which it was made. */
function hasBeenChanged({ id, last_modified_date = 0 }: DatedList): boolean {
  return last_modified_date > id;
}
