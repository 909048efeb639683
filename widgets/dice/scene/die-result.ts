/** What one die shows. */
export interface DieResult {
  /** 1 to 6. */
  value: number;
  /** Absent for white dice. */
  color?: string;
}

export type ColorMode = 'white' | 'color';

/** The colour of each die, by its place in the throw. */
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
