/*
 * Builds the lists that don't come from the teacher: the default set, a substitute for a missing
 * list and the blank list of the editor. Texts come from the formatter and colours from the themes
 * by position. The creation time serves as a list's id, so callers that need several lists at once
 * must space the times. Each list gets its own copy of the default settings, so changing one can't
 * affect another.
 */
import { EditWindow, type SpinnerConfig, type SpinnerItem, type SpinnerList } from './spinner-config.ts';
import type { SpinnerFormatter } from './spinner-formatter.ts';
import { DEFAULT_SETTINGS } from './spinner-settings.ts';
import { colored, DEFAULT_STYLE, getColorThemes, getThemeColor } from './themes.ts';

/** Settings for a new teacher: three lists, of which the first is selected. */
export function buildDefaultConfig(formatter: SpinnerFormatter, now = Date.now()): SpinnerConfig {
  const [style] = getColorThemes(formatter);
  const spinnerList = getDefaultLists(formatter).map((list, position): SpinnerList => {
    // Different dates keep the lists in this order.
    const made = now - 2 * position;
    // With `now` = 1000, the three lists get 1000, 998 and 996 as id and dates. Sorting by last
    // access, latest first, keeps that order.
    const dates = { id: made, last_accessed_date: made, last_modified_date: made };
    return { ...dates, ...list, is_deleted: false, settings: structuredClone(DEFAULT_SETTINGS), style };
  });
  // The first list has position 0, so its id is exactly `now`. No list has the id 0, so a deletion
  // before any other selection falls back to the most recently used list.
  return {
    editWindow: EditWindow.Empty,
    addEditSpinner: { selectedSpinnerListId: now, isEdit: false, lastSelectedId: 0 },
    spinnerList,
    zoomSize: 'SMALL',
  };
}

/** The lists are made in the current language and don't change with it later. */
function getDefaultLists({ formatMessage }: SpinnerFormatter): Pick<SpinnerList, 'list_name' | 'list_value'>[] {
  const continents = ['africa', 'antarctica', 'asia', 'australia', 'europe', 'northAmerica', 'southAmerica'] as const;
  // Every shape needs an entry in `shapeColors` at the same position. Without one, the colour
  // index would be undefined, and so would the colour.
  const shapes = ['circle', 'hexagon', 'rectangle', 'square', 'triangle'] as const;
  /** Skips the second colour. */
  const shapeColors = [0, 2, 3, 4, 5];
  // The rainbow has eight colours, so the numbers 9 and 10 get those of 1 and 2 again.
  return [
    {
      list_name: formatMessage({ id: 'defaultList.continents' }),
      list_value: continents.map((name, index) => ({
        title: formatMessage({ id: `defaultList.continents.${name}` }),
        color: getThemeColor('0', index),
      })),
    },
    {
      list_name: formatMessage({ id: 'defaultList.numbers' }),
      list_value: Array.from({ length: 10 }, (_, index) => ({
        title: `${index + 1}`,
        color: getThemeColor('0', index),
      })),
    },
    {
      list_name: formatMessage({ id: 'defaultList.shapes' }),
      list_value: shapes.map((name, index) => ({
        title: formatMessage({ id: `defaultList.shapes.${name}` }),
        color: getThemeColor('0', shapeColors[index]!),
      })),
    },
  ];
}

/** "Item 1": the title of an item that the teacher hasn't named. */
export function defaultItemTitle({ formatMessage }: SpinnerFormatter, position: number): string {
  return formatMessage({ id: 'spinnerList.default.listItem' }, { index: position });
}

/**
 * The empty colours are placeholders that `colored` overwrites. Without a theme id, the items get
 * the colours of theme 0.
 */
export function defaultItems(formatter: SpinnerFormatter, themeId?: string): SpinnerItem[] {
  return colored(
    [1, 2].map((position) => ({ title: defaultItemTitle(formatter, position), color: '' })),
    themeId,
  );
}

/** Replaces a missing list. */
export function buildDefaultList(formatter: SpinnerFormatter, now = Date.now()): SpinnerList {
  // There is no `last_modified_date` here; `createNewSpinnerList` adds one.
  return {
    id: now,
    last_accessed_date: now,
    list_name: formatter.formatMessage({ id: 'spinnerList.default.listName' }),
    list_value: defaultItems(formatter),
    style: DEFAULT_STYLE,
    settings: structuredClone(DEFAULT_SETTINGS),
  };
}

/** An empty list for the editor. */
export function createNewSpinnerList(formatter: SpinnerFormatter, now = Date.now()): SpinnerList {
  const [style] = getColorThemes(formatter);
  // The later fields override those of the default list. `livingLists` hides the list as long as
  // its name is empty.
  return { ...buildDefaultList(formatter, now), list_name: '', last_modified_date: now, is_deleted: false, style };
}
