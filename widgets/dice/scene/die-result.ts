/** The result of one die. */
export interface DieResult {
  /** 1 to 6. */
  value: number;
  /** Missing for white dice. */
  color?: string;
}

export type ColorMode = 'white' | 'color';

/** The colours of the dice, in their order. */
export const dicePalette: readonly string[] = [
  '#E85555',
  '#5588E8',
  '#55C855',
  '#E8D855',
  '#D855D8',
  '#55D8D8',
  '#E89855',
  '#9855C8',
];
