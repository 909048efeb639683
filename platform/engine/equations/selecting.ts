import { beside, type Cursor, isStop, lineAt, offsetOf, withOffset } from './cursor.ts';
import type { EditedEquation } from './editing.ts';
import type { Equation } from './equation.ts';

/** Selects between two positions. A structure is selected as a whole, unless both are in the same line of it. */
export function selectBetween(equation: Equation, from: Cursor, to: Cursor): EditedEquation {
  let at = 0;
  while (at + 2 < Math.min(from.length, to.length) && from[at] === to[at] && from[at + 1] === to[at + 1]) at += 2;
  if (from[at] !== to[at]) {
    // Between two lines of a structure, select the whole structure. In an equation, select only to the end of the first
    // line.
    if (at === 0) {
      const end = from[0]! < to[0]! ? lineAt(equation, [from[0]!, 0]).length : 0;
      return selectBetween(equation, from, [from[0]!, end]);
    }
    const around = from.slice(0, at);
    return { equation, cursor: withOffset(around, offsetOf(around) + 1), anchor: offsetOf(around) };
  }
  const isForward = compare(from.slice(at + 1), to.slice(at + 1)) <= 0;
  // An end inside a structure moves to the structure's far side.
  const [start, end] = [edge(from, at, !isForward), edge(to, at, isForward)];
  if (start === end && from.length === to.length) return { equation, cursor: to };
  return selected(equation, [...to.slice(0, at + 1), end], start);
}

/** Extends the selection by one atom. At the end of a line it selects the structure around it. */
export function extend({ equation, cursor, anchor = offsetOf(cursor) }: EditedEquation, step: 1 | -1): EditedEquation {
  const line = lineAt(equation, cursor);
  let offset = offsetOf(cursor) + step;
  while (!isStop(line, offset)) offset += step;
  if (offset >= 0 && offset <= line.length) return selected(equation, withOffset(cursor, offset), anchor);
  if (cursor.length === 2) return selected(equation, cursor, anchor);
  return { equation, cursor: beside(cursor, step), anchor: offsetOf(beside(cursor, step === 1 ? -1 : 1)) };
}

/** Selects the whole line of the equation that contains the caret. */
export function selectLine({ equation, cursor }: EditedEquation): EditedEquation {
  const whole = cursor.slice(0, 2);
  return selected(equation, withOffset(whole, lineAt(equation, whole).length), 0);
}

function selected(equation: Equation, cursor: Cursor, anchor: number): EditedEquation {
  return anchor === offsetOf(cursor) ? { equation, cursor } : { equation, cursor, anchor };
}

function edge(cursor: Cursor, at: number, isFar: boolean): number {
  const offset = cursor[at + 1]!;
  return cursor.length > at + 2 && isFar ? offset + 1 : offset;
}

function compare(one: Cursor, other: Cursor): number {
  const at = one.findIndex((step, index) => step !== other[index]);
  return at < 0 ? one.length - other.length : one[at]! - (other[at] ?? -1);
}
