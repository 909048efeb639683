import { MAX_ITEMS, MIN_ITEMS } from '#common';
import { MAX_TEXT_LENGTH, type NewList, type SpinnerItem, type SpinnerList } from './spinner-config.ts';
import { colored, getThemeColor } from './themes.ts';

/** A list as the editor has it, before it is kept. */
export interface Draft {
  list: SpinnerList;
  /** The list is only being made. */
  isNew: boolean;
  /** The titles of the two items with which a new list begins; they stand for fields that nobody has filled. */
  placeholders: readonly [string, string];
  /** What stands in the row for a new item, which is none before it is left. */
  row?: string;
  /** The list as it was when the editor opened; missing for a new one. */
  opened?: NewList;
  /** What came from elsewhere, for the usage statistics. */
  pasted: number;
  imported: number;
}

/** Whether the item is one of the two with which a new list began. */
export function isPlaceholder({ isNew, placeholders, list }: Draft, index: number): boolean {
  const title = list.list_value[index]?.title;
  if (!isNew || title === undefined) return false;
  return (index === 0 && placeholders.includes(title)) || (index === 1 && title === placeholders[1]);
}

export function canBeKept(draft: Draft): boolean {
  const { list, placeholders } = draft;
  const written = list.list_value.filter((item) => item.title.trim() !== '');
  const isUntouched =
    list.list_value.length === 2 && list.list_value.some((item, index) => item.title === placeholders[index]);
  return list.list_name.trim() !== '' && written.length >= MIN_ITEMS && !isUntouched;
}

/** As it is kept: without items that say nothing. */
export function finished({ list }: Draft): SpinnerList {
  const written = list.list_value.filter((item) => item.title.trim() !== '');
  return { ...list, list_value: written.length < list.list_value.length ? colored(written, list.style.id) : written };
}

export function withItems(draft: Draft, items: readonly SpinnerItem[]): Draft {
  return { ...draft, row: undefined, list: { ...draft.list, list_value: items.slice(0, MAX_ITEMS) } };
}

export function withTitle(draft: Draft, index: number, title: string): Draft {
  return withItems(
    draft,
    draft.list.list_value.map((item, at) =>
      at === index ? { ...item, title: title.slice(0, MAX_TEXT_LENGTH) } : item,
    ),
  );
}

/** The colour that the next item gets. */
export function nextColor({ list }: Draft): string {
  return getThemeColor(list.style.id, list.list_value.length);
}

export function withAdded(draft: Draft, title: string): Draft {
  return withItems(draft, [
    ...draft.list.list_value,
    { title: title.slice(0, MAX_TEXT_LENGTH), color: nextColor(draft) },
  ]);
}

export function withRemoved(draft: Draft, index: number): Draft {
  const items = draft.list.list_value.filter((_, at) => at !== index);
  return withItems(draft, colored(items, draft.list.style.id));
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
  const others = items.filter((_, at) => (position <= at && at < pasted) || !isPlaceholder(draft, at));
  return {
    ...withItems(draft, colored(others, draft.list.style.id)),
    pasted: draft.pasted + lines.length,
  };
}

/** Imported entries take the place of items that nobody has written, and follow all others. */
export function withImported(draft: Draft, entries: readonly string[]): Draft {
  if (entries.length === 0) return draft;
  const items = draft.list.list_value;
  const written = items.filter((_, index) => !isPlaceholder(draft, index));
  const untouched = items.filter((_, index) => isPlaceholder(draft, index));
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
  const titles = list.list_value.map(({ title }, index) => (isPlaceholder(draft, index) ? '' : title));
  return { list_name: list.list_name, titles: row?.trim() ? [...titles, row] : titles };
}

/** A new list goes on where she was. */
export function withWritten(draft: Draft, { list_name, titles }: NewList): Draft {
  const items = titles.map((title, index) => asItem(title || (draft.placeholders[index] ?? '')));
  const { list } = items.length < MIN_ITEMS ? draft : withItems(draft, colored(items, draft.list.style.id));
  return { ...draft, list: { ...list, list_name } };
}

const asItem = (text: string): SpinnerItem => ({ title: text.slice(0, MAX_TEXT_LENGTH), color: '' });

/** What was done to a list, by its titles before and after. */
export function changesOf(before: readonly SpinnerItem[], after: readonly SpinnerItem[]) {
  const titlesBefore = before.map((item) => item.title);
  const titlesAfter = after.map((item) => item.title);
  const gone = titlesBefore.filter((title) => !titlesAfter.includes(title)).length;
  const come = titlesAfter.filter((title) => !titlesBefore.includes(title)).length;
  const edited = Math.min(gone, come);
  return { edited, added: come - edited, deleted: gone - edited };
}
