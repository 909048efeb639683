/**
 * An equation as it is edited: signs one after another, and structures with lines of their own among them. The record
 * keeps it in the notation of TeX.
 */
export type Line = readonly Atom[];

/** One sign, or a structure. An index or a power belongs to what stands before it. */
export type Atom = string | Structure;

export interface Structure {
  readonly name: StructureName;
  readonly lines: readonly Line[];
  /** Of a grid, whose cells are its lines, row by row. */
  readonly columns?: number;
}

/** The whole of it: a grid of one column, whose cells are the lines that the teacher sees. */
export type Equation = Structure;

export type StructureName = keyof typeof structures;

interface StructureKind {
  /** How many lines it has; a grid has as many as it likes. */
  readonly lines: number;
  readonly stack?: readonly number[];
}

/** Lines are numbered in the order in which a caret goes through them. */
const structures = {
  equation: { lines: 0 },
  matrix: { lines: 0 },
  cases: { lines: 0 },
  fraction: { lines: 2, stack: [0, 1] },
  binomial: { lines: 2, stack: [0, 1] },
  root: { lines: 1 },
  /** The small number first. */
  nthRoot: { lines: 2, stack: [0, 1] },
  index: { lines: 1 },
  power: { lines: 1 },
  /** The lower one first, as limits are read. */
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

/** Its lines from top to bottom, where one stands over the other. A grid has rows instead. */
export function stackOf({ name }: Structure): readonly number[] | undefined {
  const kind: StructureKind = structures[name];
  return kind.stack;
}

export function isStructure(atom: Atom | undefined): atom is Structure {
  return typeof atom === 'object';
}

type Script = Structure & { readonly name: 'index' | 'power' | 'scripts' };

/** What is set small beside the foot or the head of what it belongs to, or under and over it. */
export function isScript(atom: Atom | undefined): atom is Script {
  return isStructure(atom) && (atom.name === 'index' || atom.name === 'power' || atom.name === 'scripts');
}

export function toEquation(...lines: readonly Line[]): Equation {
  return { name: 'equation', columns: 1, lines: lines.length > 0 ? lines : [[]] };
}

/** Nothing was written, or all of it is gone. */
export function isEmpty({ lines }: Structure): boolean {
  return lines.every((line) => line.every((atom) => (isStructure(atom) ? isEmpty(atom) : atom === ' ')));
}

/** The structure with another line in the place of one. */
export function withLine(structure: Structure, at: number, line: Line): Structure {
  return { ...structure, lines: structure.lines.with(at, line) };
}
