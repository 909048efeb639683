import type { StructureName } from './equation.ts';

/** The structures that TeX writes as a name with as many groups as they have lines. The first name is the usual one. */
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

/** Accents that are stretched over more than one letter have names of their own. */
export const wideCommands: Readonly<Partial<Record<StructureName, string>>> = {
  vector: 'overrightarrow',
  hat: 'widehat',
  tilde: 'widetilde',
};

/** Matrices whose brackets are part of their name. */
export const bracketedMatrices: ReadonlyMap<string, readonly [open: string, close: string]> = new Map([
  ['pmatrix', ['(', ')']],
  ['bmatrix', ['[', ']']],
  ['Bmatrix', ['{', '}']],
  ['vmatrix', ['|', '|']],
  ['Vmatrix', ['‖', '‖']],
]);
