import { EquationStructure as Kind } from '../vocabulary.ts';
import type { Cursor } from './cursor.ts';
import { type Atom, isStructure, type Line, type StructureName } from './equation.ts';

/** The atoms that each command inserts, around the selected ones. */
const templates: Readonly<Record<Kind, (selected: Line) => Line>> = {
  [Kind.Fraction]: (selected) => [{ name: 'fraction', lines: [selected, []] }],
  [Kind.Power]: (selected) => [...selected, { name: 'power', lines: [[]] }],
  [Kind.Index]: (selected) => [...selected, { name: 'index', lines: [[]] }],
  [Kind.PowerAndIndex]: (selected) => [...selected, limits],
  [Kind.Root]: over('root'),
  [Kind.NthRoot]: (selected) => [{ name: 'nthRoot', lines: [[], selected] }],
  [Kind.Sum]: (selected) => ['∑', limits, ...selected],
  [Kind.Product]: (selected) => ['∏', limits, ...selected],
  [Kind.Integral]: (selected) => ['∫', limits, ...selected],
  [Kind.Limit]: (selected) => [...'lim', { name: 'index', lines: [[]] }, ...selected],
  [Kind.Parentheses]: (selected) => ['(', ...selected, ')'],
  [Kind.Brackets]: (selected) => ['[', ...selected, ']'],
  [Kind.Braces]: (selected) => ['{', ...selected, '}'],
  [Kind.Bars]: (selected) => ['|', ...selected, '|'],
  [Kind.Binomial]: (selected) => [{ name: 'binomial', lines: [selected, []] }],
  [Kind.ColumnVector]: matrix(3, 1),
  [Kind.Matrix2]: matrix(2, 2),
  [Kind.Matrix3]: matrix(3, 3),
  [Kind.System]: (selected) => [{ name: 'cases', columns: 1, lines: [selected, []] }],
  [Kind.Cases]: (selected) => [{ name: 'cases', columns: 2, lines: [selected, [], [], []] }],
  [Kind.Vector]: over('vector'),
  [Kind.Bar]: over('bar'),
  [Kind.Hat]: over('hat'),
  [Kind.Tilde]: over('tilde'),
  [Kind.Dot]: over('dot'),
  [Kind.DoubleDot]: over('doubleDot'),
  [Kind.Underline]: over('underline'),
  [Kind.Text]: (selected) => [{ name: 'text', lines: [selected.filter((atom) => !isStructure(atom))] }],
};

const limits: Atom = { name: 'scripts', lines: [[], []] };

const isBracket = new Set<Kind>([Kind.Parentheses, Kind.Brackets, Kind.Braces, Kind.Bars]);

/** Structures that can be typed by their TeX name after a backslash. */
const namedStructures: Readonly<Record<string, Kind>> = {
  frac: Kind.Fraction,
  sqrt: Kind.Root,
  root: Kind.NthRoot,
  sum: Kind.Sum,
  prod: Kind.Product,
  int: Kind.Integral,
  lim: Kind.Limit,
  binom: Kind.Binomial,
  matrix: Kind.Matrix2,
  cases: Kind.Cases,
  vec: Kind.Vector,
  overline: Kind.Bar,
  bar: Kind.Bar,
  hat: Kind.Hat,
  tilde: Kind.Tilde,
  dot: Kind.Dot,
  ddot: Kind.DoubleDot,
  underline: Kind.Underline,
  text: Kind.Text,
};

export function structureNamed(name: string): Kind | undefined {
  return Object.hasOwn(namedStructures, name) ? namedStructures[name] : undefined;
}

export interface Template {
  readonly atoms: Line;
  /** Caret position, counted from the beginning of the atoms: the first empty line. */
  readonly caret: Cursor;
}

/** Undefined for an unknown structure. */
export function templateOf(kind: Kind, selected: Line): Template | undefined {
  const atoms = templates[kind]?.(selected);
  if (!atoms) return undefined;
  return { atoms, caret: firstEmpty(atoms) ?? [isBracket.has(kind) ? atoms.length - 1 : atoms.length] };
}

/** The position of the first empty line within some atoms. */
function firstEmpty(atoms: Line): Cursor | undefined {
  for (const [at, atom] of atoms.entries()) {
    if (!isStructure(atom)) continue;
    for (const [number, line] of atom.lines.entries()) {
      const within = line.length === 0 ? [0] : firstEmpty(line);
      if (within) return [at, number, ...within];
    }
  }
  return undefined;
}

function over(name: StructureName): (selected: Line) => Line {
  return (selected) => [{ name, lines: [selected] }];
}

function matrix(rows: number, columns: number): (selected: Line) => Line {
  const others: Line[] = Array.from({ length: rows * columns - 1 }, () => []);
  return (selected) => ['(', { name: 'matrix', columns, lines: [selected, ...others] }, ')'];
}
