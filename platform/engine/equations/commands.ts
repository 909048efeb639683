import type { StructureName } from './equation.ts';

/** Structures that TeX writes as a command with one group for each line. The first name is used for writing. */
export const commands: Readonly<Partial<Record<StructureName, readonly [string, ...string[]]>>> = {
  fraction: ['frac', 'dfrac', 'tfrac', 'cfrac'],
  binomial: ['binom', 'dbinom', 'tbinom'],
  vector: ['vec', 'overrightarrow'],
  hat: ['hat', 'widehat'],
  bar: ['overline', 'bar'],
  underline: ['underline'],
  tilde: ['tilde', 'widetilde'],
  dot: ['dot'],
  doubleDot: ['ddot'],
};

/** Accents that stretch over several letters have other names. */
export const wideCommands: Readonly<Partial<Record<StructureName, string>>> = {
  vector: 'overrightarrow',
  hat: 'widehat',
  tilde: 'widetilde',
};

/** Matrix environments that include brackets. */
export const bracketedMatrices: ReadonlyMap<string, readonly [open: string, close: string]> = new Map([
  ['pmatrix', ['(', ')']],
  ['bmatrix', ['[', ']']],
  ['Bmatrix', ['{', '}']],
  ['vmatrix', ['|', '|']],
  ['Vmatrix', ['‖', '‖']],
]);
