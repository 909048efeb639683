/*
 * Turns whatever was stored into a settings record that the program can use. The lists are
 * repaired first, because the fallback for the selection needs the id of the first one; the rules
 * for the other fields run afterwards. Each rule receives a value and its place in the record, and
 * problems are reported by place. Within a list, the items are repaired with the theme of that
 * list, so that replaced colours fit it.
 */
import { MAX_ITEMS, MAX_LISTS, MIN_ITEMS } from '#common';
import {
  type FieldPath,
  flag,
  isRecord,
  keepValue,
  list,
  number,
  oneOf,
  optional,
  panelPlace,
  type Repaired,
  record,
  repairBy,
  settingRules,
  text,
} from '#webcommon';
import { drafts, newList } from './drafts.ts';
import { buildDefaultList, defaultItems, defaultItemTitle } from './new-lists.ts';
import {
  EditWindow,
  type ListSelection,
  type SpinnerConfig,
  type SpinnerItem,
  type SpinnerList,
} from './spinner-config.ts';
import type { SpinnerFormatter } from './spinner-formatter.ts';
import { DEFAULT_SETTINGS, spinnerSettings } from './spinner-settings.ts';
import { colored, DEFAULT_STYLE, themeIds } from './themes.ts';

/** Repairs a stored record: 1 to 30 lists of 2 to 50 items, known settings, and a selected list. */
export function validateData(stored: unknown, formatter: SpinnerFormatter, now = Date.now()): Repaired<SpinnerConfig> {
  return repairBy((value, place) => {
    const source = isRecord(value) ? value : {};
    const lists = repairLists(source.spinnerList, place.at('spinnerList'), formatter, now);
    // `repairLists` returns at least one list, so the first one exists.
    const firstId = lists.items[0]!.id;
    const selection: ListSelection = { selectedSpinnerListId: firstId, isEdit: false, lastSelectedId: firstId };
    // After a reset, the stored ids may be valid numbers without a list, which the number rules
    // below would accept. They are therefore replaced beforehand, while `isEdit` is kept. A value
    // that isn't a record is passed on, and its rule falls back to `selection`.
    const chosen =
      isRecord(source.addEditSpinner) && lists.isReset
        ? { ...source.addEditSpinner, ...idsOf(selection) }
        : source.addEditSpinner;
    return record<SpinnerConfig>(
      {
        // The lists are already repaired, so this rule ignores its input.
        spinnerList: () => lists.items,
        editWindow: oneOf(Object.values(EditWindow), EditWindow.Empty),
        addEditSpinner: record<ListSelection>(
          { selectedSpinnerListId: number(firstId), isEdit: flag(false), lastSelectedId: number(firstId) },
          selection,
        ),
        drafts: optional(drafts),
        newList: optional(newList),
        ...panelPlace,
      },
      () => ({ editWindow: EditWindow.Empty, addEditSpinner: selection, spinnerList: lists.items }),
    )(isRecord(value) ? { ...value, addEditSpinner: chosen } : value, place);
  }, stored);
}

const idsOf = ({ selectedSpinnerListId, lastSelectedId }: ListSelection) => ({ selectedSpinnerListId, lastSelectedId });

/** `isReset` is true if the selected list may be missing from the result. */
function repairLists(value: unknown, place: FieldPath, formatter: SpinnerFormatter, now: number) {
  const stored = Array.isArray(value) ? value : [];
  // A name or items are enough to keep an entry. The other part is filled in by `repairList`.
  const filled = stored.filter((entry) => isRecord(entry) && (isFilled(entry.list_name) || isFilled(entry.list_value)));
  // Deleted lists don't count towards the maximum.
  const living = filled.filter((entry) => entry.is_deleted !== true);
  // With 35 lists of which 5 are deleted, 30 are living and nothing is cut. With 31 living lists,
  // the first 30 stay, and the deleted ones are dropped, too.
  const isReset = filled.length === 0 || living.length > MAX_LISTS;
  if (isReset || filled.length < stored.length) place.report();
  if (filled.length === 0) return { items: [buildDefaultList(formatter, now)], isReset };
  const items = (isReset ? living.slice(0, MAX_LISTS) : filled).map((entry, position) =>
    repairList(entry, place.at(position), { formatter, now, position }),
  );
  return { items, isReset };
}

const isFilled = (value: unknown) => (Array.isArray(value) || typeof value === 'string') && value.length > 0;

interface Surroundings {
  formatter: SpinnerFormatter;
  now: number;
  position: number;
}

function repairList(
  entry: Record<string, unknown>,
  place: FieldPath,
  { formatter, now, position }: Surroundings,
): SpinnerList {
  const isFirstTheme = !isRecord(entry.style);
  // Read before the style itself is repaired. A missing or unknown id leads to the colours of
  // theme 0, the same theme that the style rule below falls back to.
  const themeId = isFirstTheme ? undefined : String((entry.style as { id?: unknown }).id);
  const rules = {
    // Default ids must differ.
    id: number(now - 2 * position),
    list_name: text(formatter.formatMessage({ id: 'spinnerList.default.listName' })),
    // Wrapped in a function because the items need the formatter and the theme as well as the
    // value.
    list_value: (value: unknown, at: FieldPath) => repairItems(value, at, formatter, themeId),
    last_accessed_date: number(now),
    last_modified_date: optional(number(now)),
    is_deleted: optional(flag(false)),
    settings: record(settingRules(spinnerSettings), () => structuredClone(DEFAULT_SETTINGS)),
    style: record(
      {
        id: oneOf(themeIds, '0'),
        colors: optional(list(() => text(keepValue), keepValue)),
        image: optional(text(keepValue)),
        name: optional(text(keepValue)),
      },
      () => ({ ...DEFAULT_STYLE }),
    ),
  };
  // `repairLists` has already dropped the entries that aren't records.
  return record<SpinnerList>(rules, keepValue)(entry, place);
}

function repairItems(value: unknown, place: FieldPath, formatter: SpinnerFormatter, themeId?: string): SpinnerItem[] {
  if (!Array.isArray(value) || value.length < MIN_ITEMS) {
    place.report();
    return defaultItems(formatter, themeId);
  }
  if (value.length > MAX_ITEMS) place.report();
  // The fallbacks below change these two variables while the items are being read, so
  // `isDiscolored` has its final value only after `list` has run.
  let written = 0;
  let isDiscolored = false;
  const title = text(() => {
    written += 1;
    return defaultItemTitle(formatter, written);
  });
  // The empty text is a placeholder: once the flag is set, all items are recoloured at the end.
  const color = text(() => {
    isDiscolored = true;
    return '';
  });
  // An entry that isn't a record goes through the same two rules, so it is numbered and triggers
  // new colours like an item with missing fields.
  const item = record<SpinnerItem>({ title, color }, () => ({
    title: title(undefined, place),
    color: color(undefined, place),
  }));
  const items = list(() => item, [])(value.slice(0, MAX_ITEMS), place);
  // One missing colour replaces those of all items, which keeps the theme's order around the
  // wheel.
  return isDiscolored ? colored(items, themeId) : items;
}
