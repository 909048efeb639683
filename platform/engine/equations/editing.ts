import type { EquationStructure } from '../vocabulary.ts';
import { around, beside, type Cursor, isStop, lineAt, moved, offsetOf, withOffset } from './cursor.ts';
import {
  type Equation,
  isEmpty,
  isGrid,
  isScript,
  isStructure,
  type Line,
  type Structure,
  toEquation,
  withLine,
} from './equation.ts';
import { endsBase, fencesOf } from './fences.ts';
import { templateOf } from './templates.ts';

/** An equation that is being edited. */
export interface EditedEquation {
  readonly equation: Equation;
  readonly cursor: Cursor;
  /** The other end of the selection, as an offset in the caret's line. */
  readonly anchor?: number;
}

/** The range of the selection. If nothing is selected, both ends are the caret. */
export function rangeOf({ cursor, anchor }: EditedEquation): { from: number; to: number } {
  const offset = offsetOf(cursor);
  return { from: Math.min(offset, anchor ?? offset), to: Math.max(offset, anchor ?? offset) };
}

export function selectedOf(written: EditedEquation): Line {
  const { from, to } = rangeOf(written);
  return lineAt(written.equation, written.cursor).slice(from, to);
}

/** Replaces the selection by atoms. The caret goes after them, or to `caret`, counted from their beginning. */
export function insert(written: EditedEquation, atoms: Line, caret: Cursor = [atoms.length]): EditedEquation {
  const { from, to } = rangeOf(written);
  return replace(written, from, to, atoms, caret);
}

/** Inserts an equation: line by line into the equation, or as a whole if the caret is in a structure. */
export function insertEquation(written: EditedEquation, inserted: Equation): EditedEquation {
  const { equation, cursor } = written;
  const { lines } = inserted;
  if (lines.length === 1) return insert(written, lines[0]!);
  if (cursor.length > 2) return insert(written, [inserted]);
  const line = lineAt(equation, cursor);
  const { from, to } = rangeOf(written);
  const last = cursor[0]! + lines.length - 1;
  const rest = equation.lines.toSpliced(cursor[0]!, 1, ...lines);
  rest[cursor[0]!] = [...line.slice(0, from), ...lines[0]!];
  rest[last] = [...lines.at(-1)!, ...line.slice(to)];
  return { equation: { ...equation, lines: rest }, cursor: [last, lines.at(-1)!.length] };
}

/** Like `insert`, but replaces a range of the caret's line. */
export function replace(
  { equation, cursor }: EditedEquation,
  from: number,
  to: number,
  atoms: Line,
  [first = atoms.length, ...within]: Cursor = [],
): EditedEquation {
  const line = lineAt(equation, cursor);
  return {
    equation: withLineAt(equation, cursor, [...line.slice(0, from), ...atoms, ...line.slice(to)]),
    cursor: [...withOffset(cursor, from + first), ...within],
  };
}

export function insertStructure(written: EditedEquation, kind: EquationStructure): EditedEquation {
  const selected = selectedOf(written);
  const template = templateOf(kind, selected);
  if (!template) return written;
  // A power without a base: put the caret where the base is missing.
  const line = lineAt(written.equation, written.cursor);
  const isBaseMissing = isScript(template.atoms[0]) && !endsBase(line, rangeOf(written).from);
  return insert(written, template.atoms, isBaseMissing ? [0] : template.caret);
}

/** Deletes before the caret. At the beginning of a structure's line it removes the structure, but keeps its content. */
export function deleteBackward(written: EditedEquation): EditedEquation {
  const { equation, cursor } = written;
  const { from, to } = rangeOf(written);
  if (from !== to) return insert(written, []);
  const line = lineAt(equation, cursor);
  const before = line[from - 1];
  if (isStructure(before) && !isEmpty(before))
    return deleteBackward({ equation, cursor: moved(equation, cursor, 'left') });
  if (before !== undefined) return replace(written, from - 1, from, []);
  const { structure, line: number } = around(equation, cursor).at(-1)!;
  if (cursor.length === 2) return number === 0 ? written : joinLines(equation, number);
  return deleteAround({ equation, cursor: beside(cursor, -1) }, structure, number);
}

/** Deletes after the caret. If a structure with content follows, the caret only moves into it. */
export function deleteForward(written: EditedEquation): EditedEquation {
  const { equation, cursor } = written;
  const { from, to } = rangeOf(written);
  if (from !== to) return insert(written, []);
  const line = lineAt(equation, cursor);
  // A sum and its limits are deleted together.
  const parts = line.slice(from, isStop(line, from + 1) ? from + 1 : from + 2);
  const isFilled = parts.some((atom) => isStructure(atom) && !isEmpty(atom));
  if (isFilled) return { equation, cursor: moved(equation, cursor, 'right') };
  if (parts.length > 0) return replace(written, from, from + parts.length, []);
  const isLast = cursor.length > 2 || cursor[0] === equation.lines.length - 1;
  return isLast ? written : joinLines(equation, cursor[0]! + 1);
}

/** Handles Enter: adds a row to the matrix around the caret, or else a line to the equation. */
export function newLine(written: EditedEquation): EditedEquation {
  const { equation, cursor } = written;
  const outside = around(equation, cursor);
  const depth = outside.findLastIndex(({ structure }) => isGrid(structure));
  const { structure, line: number } = outside[depth]!;
  if (depth === 0) {
    const line = structure.lines[number]!;
    const { from, to } = cursor.length === 2 ? rangeOf(written) : { from: line.length, to: line.length };
    const lines = structure.lines.toSpliced(number, 1, line.slice(0, from), line.slice(to));
    return { equation: { ...equation, lines }, cursor: [number + 1, 0] };
  }
  const { columns = 1, lines } = structure;
  const end = (Math.floor(number / columns) + 1) * columns;
  const grown = { ...structure, lines: lines.toSpliced(end, 0, ...Array.from({ length: columns }, () => [])) };
  const place = cursor.slice(0, 2 * depth);
  return replace({ equation, cursor: place }, offsetOf(place), offsetOf(place) + 1, [grown], [0, end, 0]);
}

export function clear(): EditedEquation {
  return { equation: toEquation(), cursor: [0, 0] };
}

/** Removes empty scripts, texts and lines that the equation doesn't need. */
export function tidied(equation: Equation): Equation {
  const lines = equation.lines.map(tidiedLine);
  while (lines.length > 1 && lines.at(-1)!.length === 0) lines.pop();
  return { ...equation, lines };
}

function tidiedLine(line: Line): Line {
  return line.flatMap((atom): Line => {
    if (!isStructure(atom)) return [atom];
    if (isEmpty(atom) && (isScript(atom) || atom.name === 'text')) return [];
    const structure = { ...atom, lines: atom.lines.map(tidiedLine) };
    const [index, power] = structure.lines;
    if (atom.name !== 'scripts' || (index!.length > 0 && power!.length > 0)) return [structure];
    return [index!.length > 0 ? { name: 'index', lines: [index!] } : { name: 'power', lines: [power!] }];
  });
}

function withLineAt(structure: Structure, cursor: Cursor, line: Line): Structure {
  const [number, place, ...within] = cursor as [number, number, ...number[]];
  if (within.length === 0) return withLine(structure, number, line);
  const outer = structure.lines[number]!;
  return withLine(structure, number, outer.with(place, withLineAt(outer[place] as Structure, within, line)));
}

function joinLines(equation: Equation, number: number): EditedEquation {
  const [before, after] = equation.lines.slice(number - 1, number + 1);
  const lines = equation.lines.toSpliced(number - 1, 2, [...before!, ...after!]);
  return { equation: { ...equation, lines }, cursor: [number - 1, before!.length] };
}

/** Handles Backspace at the beginning of a structure's line. The caret is already in front of the structure. */
function deleteAround(written: EditedEquation, structure: Structure, number: number): EditedEquation {
  const at = offsetOf(written.cursor);
  const { lines } = structure;
  if (isGrid(structure)) return deleteInGrid(written, structure, number);
  if (structure.name !== 'scripts') {
    return replace(written, at, at + 1, lines.flat(), [lines.slice(0, number).flat().length]);
  }
  const other = lines[1 - number]!;
  if (lines[number]!.length === 0) {
    return replace(written, at, at + 1, [{ name: number === 0 ? 'power' : 'index', lines: [other] }], [1]);
  }
  return number === 0 ? written : { ...written, cursor: [...written.cursor, 0, other.length] };
}

/** Deletes an empty row or column, or a grid that is all empty. Otherwise moves the caret to the previous cell. */
function deleteInGrid(written: EditedEquation, grid: Structure, number: number): EditedEquation {
  const at = offsetOf(written.cursor);
  const { lines, columns = 1 } = grid;
  if (isEmpty(grid)) return withoutBrackets(replace(written, at, at + 1, [], [0]));
  const [row, column] = [Math.floor(number / columns), number % columns];
  const put = (left: number, target: number, isGone: (cell: number) => boolean) => {
    const rest = lines.filter((_, cell) => !isGone(cell));
    return replace(written, at, at + 1, [{ ...grid, columns: left, lines: rest }], [0, target, rest[target]!.length]);
  };
  const isInRow = (cell: number) => Math.floor(cell / columns) === row;
  const isInColumn = (cell: number) => cell % columns === column;
  const isFree = (isIn: (cell: number) => boolean) => lines.every((line, cell) => !isIn(cell) || line.length === 0);
  if (isFree(isInRow)) return put(columns, Math.max(0, row * columns - 1), isInRow);
  if (isFree(isInColumn)) return put(columns - 1, row * (columns - 1) + Math.max(0, column - 1), isInColumn);
  return number === 0 ? written : { ...written, cursor: [...written.cursor, number - 1, lines[number - 1]!.length] };
}

/** Deletes the brackets around a deleted matrix. */
function withoutBrackets(written: EditedEquation): EditedEquation {
  const at = offsetOf(written.cursor);
  const isAround = fencesOf(lineAt(written.equation, written.cursor)).get(at - 1) === at;
  return isAround ? replace(written, at - 1, at + 1, [], [0]) : written;
}
