/*
 * Holds the colour themes and gives slices their colours. The colour depends only on the theme id
 * and the position of the item, so the same list gets the same colours each time. An unknown or
 * missing theme id leads to theme 0.
 */
import type { ColorTheme, SpinnerItem } from './spinner-config.ts';
import type { SpinnerFormatter } from './spinner-formatter.ts';

const RAINBOW = ['#F0389F', '#F05E0C', '#E19100', '#66A500', '#00A49A', '#429BDF', '#6D61F0', '#9955C6'];

/** The colour themes by id. */
const themes = {
  0: { name: 'editStyles.colors.rainbow', colors: RAINBOW, image: 'rainbow' },
  1: { name: 'editStyles.colors.candies', colors: ['#00A49A', '#E19100', '#9955C6', '#F05E0C'], image: 'accessible' },
  2: { name: 'editStyles.colors.purpleSky', colors: ['#429BDF', '#9955C6', '#6D61F0'], image: 'analogous' },
  3: { name: 'editStyles.colors.trafficLight', colors: ['#c2056f', '#e19100', '#027e77'], image: 'colors3' },
} as const;

/**
 * The ids are strings, since object keys are, even though the themes are written with numbers.
 */
export const themeIds: readonly string[] = Object.keys(themes);

export const DEFAULT_STYLE: ColorTheme = { id: '0' };

export function getColorThemes({ formatMessage }: SpinnerFormatter): [ColorTheme, ...ColorTheme[]] {
  // Integer keys are listed in ascending order, so theme 0 comes first. New lists take that first
  // entry as their style.
  return Object.entries(themes).map(([id, { name, colors, image }]) => ({
    id,
    name: formatMessage({ id: name }),
    colors: [...colors],
    image: `assets/theme/${image}.svg`,
  })) as [ColorTheme, ...ColorTheme[]];
}

/** The colour of a slice. The theme's colours repeat. */
export function getThemeColor(themeId: string | undefined, index: number): string {
  // In theme 2, which has three colours, index 4 gives 4 % 3 = 1, so `#9955C6`.
  const { colors } = themes[themeId as unknown as keyof typeof themes] ?? themes[0];
  return colors[index % colors.length]!;
}

/**
 * Returns copies with all colours replaced; other fields of the items are kept.
 */
export function colored<Item extends SpinnerItem>(items: readonly Item[], themeId: string | undefined): Item[] {
  return items.map((item, index) => ({ ...item, color: getThemeColor(themeId, index) }));
}
