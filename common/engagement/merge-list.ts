import type { DatedList } from './app-settings.ts';
import { type DatedParts, datedParts, datesAfter, isLater, isSame, latestParts, textOf } from './dated-parts.ts';
import { type ListItem, mergedNames, type Names, nameDatesAfter, namesOn } from './list-names.ts';

/** Parts of a list that aren't settings, but are merged in one record with them. */
type ListPart = 'order' | 'list_name' | 'typed_name' | 'style';

/** The settings of a list, by name. One that is called like another part of the list would be lost. */
export type ListSettings = { readonly [name: string]: unknown } & { readonly [Part in ListPart]?: never };

/**
 * Merges two states of a list without losing a name or a setting. Each part of a list has the date of its last change
 * (`dates`), and so has each name (`names`). No common ancestor is needed, and the order of merges makes no difference.
 */
export function mergedList(one: DatedList, other: DatedList): DatedList {
  if (isSame(one, other)) return one;
  const [ones, others] = [partsOf(one), partsOf(other)];
  const { parts, dates } = latestParts(ones, others);
  const { order, list_name, typed_name, style, ...settings } = parts;
  const last_modified_date = Math.max(changeOf(one), changeOf(other));
  const [own, theirs] = [namesOf(one, ones), namesOf(other, others)];
  const [first, second] = isLater(ones, others, 'order') ? [own, theirs] : [theirs, own];
  // The colours of the names belong to the style, unless both have the same one.
  const restyled = isLater(ones, others, 'style') ? own : theirs;
  const colored = ones.dates.style === others.dates.style ? first : restyled;
  const names = mergedNames(first, second, colored, last_modified_date);
  // Names need dates only once the list of names was changed.
  const hasDatedNames = Boolean(one.names || other.names) || !isSame(ones.parts.order, others.parts.order);
  return {
    ...latestFields(one, other),
    list_name: list_name as string | undefined,
    typed_name,
    style,
    settings,
    list_value: names.items,
    last_modified_date,
    dates,
    names: hasDatedNames ? names.dates : undefined,
  };
}

/**
 * Returns a window's list after a change, with new dates for what differs from the previous state. Titles are compared
 * as stored, so that one with other characters doesn't count as a new name.
 */
export function changedList(before: DatedList | undefined, after: DatedList, now: number): DatedList {
  if (!before) return after;
  const [old, { parts }] = [partsOf(before), partsOf(after)];
  const { dates, names, last_modified_date } = before;
  const isUnchanged = isSame(old.parts, parts) && before.is_deleted === after.is_deleted;
  if (isUnchanged) return { ...after, dates, names, last_modified_date };
  const date = Math.max(now, changeOf(before) + 1);
  const hasSameNames = isSame(old.parts.order, parts.order);
  return {
    ...after,
    last_modified_date: date,
    dates: datesAfter(old, parts, date),
    names: hasSameNames ? names : nameDatesAfter(namesOf(before, old), itemsOf(after), date),
  };
}

function partsOf(list: DatedList): DatedParts {
  const { list_name, typed_name, style, settings, dates } = list;
  const order = itemsOf(list).map(({ title, typed }) => typed ?? title);
  const own: Record<ListPart, unknown> = { list_name, typed_name, style, order };
  return datedParts({ ...(settings as object | undefined), ...own }, dates, changeOf(list));
}

function namesOf(list: DatedList, { dates }: DatedParts): Names {
  return namesOn(itemsOf(list), list.names, dates.order!);
}

function itemsOf({ list_value }: DatedList): ListItem[] {
  return Array.isArray(list_value) ? list_value.filter((item) => typeof item?.title === 'string') : [];
}

/** Takes the fields without dates of their own from the state that was changed last. */
function latestFields(one: DatedList, other: DatedList): DatedList {
  const difference = changeOf(one) - changeOf(other);
  if (difference !== 0) return difference > 0 ? one : other;
  return textOf(undatedOf(one)) >= textOf(undatedOf(other)) ? one : other;
}

function undatedOf(list: DatedList): object {
  const { list_name, typed_name, style, settings, list_value, dates, names, last_accessed_date, ...fields } = list;
  return fields;
}

/** A list's id is the time when it was created. */
function changeOf({ id, last_modified_date }: DatedList): number {
  return last_modified_date ?? id;
}
