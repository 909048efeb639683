import { MAX_ITEMS, MIN_ITEMS } from '#common';
import { contentOf } from './drafts.ts';
import { MAX_TEXT_LENGTH, type NewList, type SpinnerItem, type SpinnerList } from './spinner-config.ts';
import { colored, getThemeColor } from './themes.ts';

/** An item in the editor. */
export interface DraftItem extends SpinnerItem {
  /** One of the two with which a new list begins, as long as nobody has written there. Its field is shown empty. */
  isUntouched?: true;
}

/** A list as the editor has it, before it is kept. */
export interface Draft {
  list: Omit<SpinnerList, 'list_value'> & { list_value: DraftItem[] };
  /** The list is only being made. */
  isNew: boolean;
  /** How many items of the last change found no room. */
  leftOut: number;
  /** What stands in the row for a new item, which is none before it is left. */
  row?: string;
  /** The list as it was when the editor opened; missing for a new one. */
  opened?: NewList;
  /** What came from elsewhere, for the usage statistics. */
  pasted: number;
  imported: number;
}

export function draftOf(list: SpinnerList, isNew: boolean): Draft {
  const items = isNew ? list.list_value.map((item): DraftItem => ({ ...item, isUntouched: true })) : list.list_value;
  const opened = isNew ? undefined : contentOf(list);
  return { list: { ...list, list_value: items }, isNew, opened, leftOut: 0, pasted: 0, imported: 0 };
}

export function isWritten({ title, isUntouched }: DraftItem): boolean {
  return !isUntouched && title.trim() !== '';
}

export function canBeKept({ list }: Draft): boolean {
  return list.list_name.trim() !== '' && list.list_value.filter(isWritten).length >= MIN_ITEMS;
}

/** As it is kept: without items that say nothing. */
export function finished({ list }: Draft): SpinnerList {
  const written = list.list_value.filter(isWritten);
  return { ...list, list_value: written.length < list.list_value.length ? colored(written, list.style.id) : written };
}

export function withItems(draft: Draft, items: readonly DraftItem[]): Draft {
  const leftOut = Math.max(0, items.length - MAX_ITEMS);
  return { ...draft, row: undefined, leftOut, list: { ...draft.list, list_value: items.slice(0, MAX_ITEMS) } };
}

export function withTitle(draft: Draft, index: number, title: string): Draft {
  return withItems(
    draft,
    draft.list.list_value.map((item, at) =>
      at === index ? { ...item, title: shortened(title), isUntouched: undefined } : item,
    ),
  );
}

/** As much of a text as there is room for, and never half of a sign that takes several places. */
export function shortened(text: string): string {
  if (text.length <= MAX_TEXT_LENGTH) return text;
  return text.slice(0, new Intl.Segmenter().segment(text).containing(MAX_TEXT_LENGTH)!.index);
}

/** The colour that the next item gets. */
export function nextColor({ list }: Draft): string {
  return getThemeColor(list.style.id, list.list_value.length);
}

export function withAdded(draft: Draft, title: string): Draft {
  return withItems(draft, [...draft.list.list_value, { title: shortened(title), color: nextColor(draft) }]);
}

export function withRemoved(draft: Draft, index: number): Draft {
  const items = draft.list.list_value.filter((_, at) => at !== index);
  // Somebody may be writing in the row for a new item, which stays open.
  return { ...withItems(draft, colored(items, draft.list.style.id)), row: draft.row };
}

/** The entries of a pasted text: its lines, without those that say nothing. */
export function linesOf(text: string): string[] {
  // Cells of one row belong together, as a first and a last name do.
  return cleaned(text.split(/\r\n|\r|\n/).map((line) => line.replaceAll('\t', ' ')));
}

export function cleaned(entries: readonly string[]): string[] {
  return entries.map((entry) => entry.trim()).filter((entry) => entry !== '');
}

/** Pasted lines take the place of as many items from a position on; beyond the last item they follow. */
export function withPasted(draft: Draft, position: number, lines: readonly string[]): Draft {
  const items = [...draft.list.list_value];
  items.splice(position, lines.length, ...lines.map(asItem));
  const pasted = position + lines.length;
  const others = items.filter((item, at) => (position <= at && at < pasted) || !item.isUntouched);
  return {
    ...withItems(draft, colored(others, draft.list.style.id)),
    pasted: draft.pasted + lines.length,
  };
}

/** Imported entries take the place of items that nobody has written, and follow all others. */
export function withImported(draft: Draft, entries: readonly string[]): Draft {
  if (entries.length === 0) return draft;
  const items = draft.list.list_value;
  const written = items.filter(({ isUntouched }) => !isUntouched);
  const untouched = items.filter(({ isUntouched }) => isUntouched);
  // A list needs two items: one entry leaves one of the two that stood there.
  const spare = untouched.slice(written.length + entries.length < MIN_ITEMS ? -1 : untouched.length);
  return {
    ...withItems(draft, colored([...written, ...entries.map(asItem), ...spare], draft.list.style.id)),
    imported: draft.imported + entries.length,
  };
}

/** What the teacher has written, the row that is no item yet included. */
export function writtenIn(draft: Draft): NewList {
  const { list, row } = draft;
  const titles = list.list_value.map(({ title, isUntouched }) => (isUntouched ? '' : title));
  return { list_name: list.list_name, titles: row?.trim() ? [...titles, row] : titles };
}

/** A new list goes on where she was. */
export function withWritten(draft: Draft, { list_name, titles }: NewList): Draft {
  const items = titles.map((title, index) => (title ? asItem(title) : (draft.list.list_value[index] ?? asItem(''))));
  const { list } = items.length < MIN_ITEMS ? draft : withItems(draft, colored(items, draft.list.style.id));
  return { ...draft, list: { ...list, list_name } };
}

const asItem = (text: string): DraftItem => ({ title: shortened(text), color: '' });

/** What was done to a list, by its titles before and after. */
export function changesOf(before: readonly SpinnerItem[], after: readonly SpinnerItem[]) {
  const titlesBefore = before.map((item) => item.title);
  const titlesAfter = after.map((item) => item.title);
  const gone = titlesBefore.filter((title) => !titlesAfter.includes(title)).length;
  const come = titlesAfter.filter((title) => !titlesBefore.includes(title)).length;
  const edited = Math.min(gone, come);
  return { edited, added: come - edited, deleted: gone - edited };
}
