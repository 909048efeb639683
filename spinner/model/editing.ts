import { MAX_ITEMS, MIN_ITEMS } from '#common';
import { contentOf } from './drafts.ts';
import { MAX_TEXT_LENGTH, type NewList, type SpinnerItem, type SpinnerList } from './spinner-config.ts';
import { colored, getThemeColor } from './themes.ts';

/** An item in the editor. */
export interface DraftItem extends SpinnerItem {
  /** One of the two items that a new list begins with, not yet edited. Its field is shown empty. */
  isUntouched?: true;
}

/** A list in the editor, not yet saved. */
export interface Draft {
  list: Omit<SpinnerList, 'list_value'> & { list_value: DraftItem[] };
  /** The list is new. */
  isNew: boolean;
  /** Number of items that the last change left out because the list was full. */
  leftOut: number;
  /** Text in the row for a new item. */
  row?: string;
  /** The list when the editor was opened. Missing for a new list. */
  opened?: NewList;
  /** Numbers of pasted and imported items, for the usage statistics. */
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

/** The list to save, without blank items. */
export function finished({ list }: Draft): SpinnerList {
  const written = list.list_value.filter(isWritten);
  return { ...list, list_value: written.length < list.list_value.length ? colored(written, list.style.id) : written };
}

function withItems(draft: Draft, items: readonly DraftItem[]): Draft {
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

/** Shortens a text to a maximum length without splitting a character. */
export function shortened(text: string, limit = MAX_TEXT_LENGTH): string {
  if (text.length <= limit) return text;
  return text.slice(0, new Intl.Segmenter().segment(text).containing(limit)!.index);
}

export function nextColor({ list }: Draft): string {
  return getThemeColor(list.style.id, list.list_value.length);
}

export function withAdded(draft: Draft, title: string): Draft {
  return withItems(draft, [...draft.list.list_value, { title: shortened(title), color: nextColor(draft) }]);
}

export function withRemoved(draft: Draft, index: number): Draft {
  const items = draft.list.list_value.filter((_, at) => at !== index);
  // The row for a new item stays open, because the teacher may be typing there.
  return { ...withItems(draft, colored(items, draft.list.style.id)), row: draft.row };
}

/** The non-blank lines of a pasted text. */
export function linesOf(text: string): string[] {
  // Cells of one row are joined to one item, such as a first and a last name.
  return cleaned(text.split(/\r\n|\r|\n/).map((line) => line.replaceAll('\t', ' ')));
}

export function cleaned(entries: readonly string[]): string[] {
  return entries.map((entry) => entry.trim()).filter((entry) => entry !== '');
}

/** Pasted lines replace the items from a position on. The rest is added at the end. */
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

/** Adds imported entries at the end. The untouched items of a new list are replaced. */
export function withImported(draft: Draft, entries: readonly string[]): Draft {
  if (entries.length === 0) return draft;
  const items = draft.list.list_value;
  const written = items.filter(({ isUntouched }) => !isUntouched);
  const untouched = items.filter(({ isUntouched }) => isUntouched);
  // A list needs two items: with a single entry, one untouched item stays.
  const spare = untouched.slice(written.length + entries.length < MIN_ITEMS ? -1 : untouched.length);
  return {
    ...withItems(draft, colored([...written, ...entries.map(asItem), ...spare], draft.list.style.id)),
    imported: draft.imported + entries.length,
  };
}

/** Returns what the teacher has written, including the row for a new item. */
export function writtenIn(draft: Draft): NewList {
  const { list, row } = draft;
  const titles = list.list_value.map(({ title, isUntouched }) => (isUntouched ? '' : title));
  return { list_name: list.list_name, titles: row?.trim() ? [...titles, row] : titles };
}

/** Restores what the teacher had written in an unfinished new list. */
export function withWritten(draft: Draft, { list_name, titles }: NewList): Draft {
  const items = titles.map((title, index) => (title ? asItem(title) : (draft.list.list_value[index] ?? asItem(''))));
  const { list } = items.length < MIN_ITEMS ? draft : withItems(draft, colored(items, draft.list.style.id));
  return { ...draft, list: { ...list, list_name } };
}

const asItem = (text: string): DraftItem => ({ title: shortened(text), color: '' });

/** Counts the edited, added and deleted items of a list. */
export function changesOf(before: readonly SpinnerItem[], after: readonly SpinnerItem[]) {
  const titlesBefore = before.map((item) => item.title);
  const titlesAfter = after.map((item) => item.title);
  const gone = titlesBefore.filter((title) => !titlesAfter.includes(title)).length;
  const come = titlesAfter.filter((title) => !titlesBefore.includes(title)).length;
  const edited = Math.min(gone, come);
  return { edited, added: come - edited, deleted: gone - edited };
}
