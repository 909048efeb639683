import type { ValueOf } from '#common';
import type { SuiteMessageId } from '#i18n/suite';

export const PenColor = {
  red: '#EB5F61',
  orange: '#FE8968',
  yellow: '#F9E862',
  green: '#66A500',
  teal: '#00A49A',
  blue: '#3C85E2',
  purple: '#9955C6',
  white: '#FFFFFF',
  lightGrey: '#F2F2F2',
  darkGrey: '#8B8B8B',
  black: '#000000',
} as const;

export const HighlighterColor = {
  pink: '#FF41D5',
  orange: '#FF851B',
  yellow: '#F9FF08',
  green: '#67E900',
  teal: '#00F6CA',
  blue: '#01D1FF',
  purple: '#CC00FF',
} as const;

/** Tools with a colour. */
export type Ink = 'pen' | 'pencil' | 'highlighter';

/** Stands for the custom colour in a palette. */
export const SPECTRUM = 'spectrum';

const penPalette = [...Object.values(PenColor), SPECTRUM];

export const palettes: Readonly<Record<Ink, readonly string[]>> = {
  pen: penPalette,
  pencil: penPalette,
  highlighter: [...Object.values(HighlighterColor), SPECTRUM],
};

const labels: ReadonlyMap<string, SuiteMessageId> = new Map(
  [...Object.entries(PenColor), ...Object.entries(HighlighterColor)].map(([name, color]) => [
    color,
    `colors.${name as keyof typeof PenColor | keyof typeof HighlighterColor}` as const,
  ]),
);

export function colorLabel(color: string): SuiteMessageId {
  return labels.get(color) ?? 'colors.custom';
}

/** The four colours of each ink. */
export const ColorOption = { first: 1, second: 2, third: 3, fourth: 4 } as const;
export type ColorOption = ValueOf<typeof ColorOption>;

export const colorOptions = Object.values(ColorOption);

const optionLabels: Readonly<Record<ColorOption, SuiteMessageId>> = {
  1: 'controls.color.primary',
  2: 'controls.color.secondary',
  3: 'controls.color.tertiary',
  4: 'controls.color.quaternary',
};

/** The ending of each button's id. */
const optionWords: Readonly<Record<ColorOption, string>> = { 1: 'one', 2: 'two', 3: 'three', 4: 'four' };

export function optionNamesOf(option: ColorOption): { label: SuiteMessageId; word: string } {
  return { label: optionLabels[option], word: optionWords[option] };
}

/** Returns the name for usage events. */
export function toColorOptionName(option: number): string {
  const found = Object.entries(ColorOption).find(([, value]) => value === option);
  if (!found) throw new Error('Invalid Option');
  return found[0];
}
