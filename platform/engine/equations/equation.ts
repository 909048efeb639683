/**
 * A line of an equation while it is edited: symbols, and structures with lines of their own. The record stores the
 * equation as TeX.
 */
export type Line = readonly Atom[];

/** A symbol or a structure. An index or a power belongs to the atom before it. */
export type Atom = string | Structure;

export interface Structure {
  readonly name: StructureName;
  readonly lines: readonly Line[];
  /** Number of columns of a grid. Its lines are the cells, row by row. */
  readonly columns?: number;
}

/** A whole equation: a grid with one column, whose cells are its visible lines. */
export type Equation = Structure;

export type StructureName = keyof typeof structures;

interface StructureKind {
  /** Number of lines; 0 for a grid, which can have any number. */
  readonly lines: number;
  readonly stack?: readonly number[];
}

/** Lines are numbered in the order in which the caret passes through them. */
const structures = {
  equation: { lines: 0 },
  matrix: { lines: 0 },
  cases: { lines: 0 },
  fraction: { lines: 2, stack: [0, 1] },
  binomial: { lines: 2, stack: [0, 1] },
  root: { lines: 1 },
  /** The degree first, then the radicand. */
  nthRoot: { lines: 2, stack: [0, 1] },
  index: { lines: 1 },
  power: { lines: 1 },
  /** The lower limit first, then the upper one. */
  scripts: { lines: 2, stack: [1, 0] },
  text: { lines: 1 },
  vector: { lines: 1 },
  hat: { lines: 1 },
  bar: { lines: 1 },
  underline: { lines: 1 },
  tilde: { lines: 1 },
  dot: { lines: 1 },
  doubleDot: { lines: 1 },
} as const satisfies Readonly<Record<string, StructureKind>>;

export function isGrid({ name }: Structure): boolean {
  return structures[name].lines === 0;
}

/** The lines of a structure from top to bottom, if they are stacked. A grid has rows instead. */
export function stackOf({ name }: Structure): readonly number[] | undefined {
  const kind: StructureKind = structures[name];
  return kind.stack;
}

export function isStructure(atom: Atom | undefined): atom is Structure {
  return typeof atom === 'object';
}

type Script = Structure & { readonly name: 'index' | 'power' | 'scripts' };

/** Whether an atom is an index, a power, or both; also as limits below and above a symbol. */
export function isScript(atom: Atom | undefined): atom is Script {
  return isStructure(atom) && (atom.name === 'index' || atom.name === 'power' || atom.name === 'scripts');
}

export function toEquation(...lines: readonly Line[]): Equation {
  return { name: 'equation', columns: 1, lines: lines.length > 0 ? lines : [[]] };
}

/** Whether a structure has no content. */
export function isEmpty({ lines }: Structure): boolean {
  return lines.every((line) => line.every((atom) => (isStructure(atom) ? isEmpty(atom) : atom === ' ')));
}

/** Replaces one line of a structure. */
export function withLine(structure: Structure, at: number, line: Line): Structure {
  return { ...structure, lines: structure.lines.with(at, line) };
}
