import { type Cursor, lineAt, offsetOf, withOffset } from './cursor.ts';
import type { Written } from './editing.ts';
import type { Equation } from './equation.ts';

/** Selects what lies between two places: a structure as a whole, unless both are in one of its lines. */
export function selectBetween(equation: Equation, from: Cursor, to: Cursor): Written {
  let at = 0;
  while (at + 2 < Math.min(from.length, to.length) && from[at] === to[at] && from[at + 1] === to[at + 1]) at += 2;
  if (from[at] !== to[at]) {
    // Between lines of one structure everything in it is meant; whole lines of an equation aren't selected.
    if (at === 0) {
      const end = from[0]! < to[0]! ? lineAt(equation, [from[0]!, 0]).length : 0;
      return selectBetween(equation, from, [from[0]!, end]);
    }
    const around = from.slice(0, at);
    return { equation, cursor: withOffset(around, offsetOf(around) + 1), anchor: offsetOf(around) };
  }
  const isForward = compare(from.slice(at + 1), to.slice(at + 1)) <= 0;
  // The end that is within a structure goes to its far side.
  const [start, end] = [edge(from, at, !isForward), edge(to, at, isForward)];
  const cursor = [...to.slice(0, at + 1), end];
  return start === end
    ? { equation, cursor: from.length === to.length ? to : cursor }
    : { equation, cursor, anchor: start };
}

function edge(cursor: Cursor, at: number, isFar: boolean): number {
  const offset = cursor[at + 1]!;
  return cursor.length > at + 2 && isFar ? offset + 1 : offset;
}

function compare(one: Cursor, other: Cursor): number {
  const at = one.findIndex((step, index) => step !== other[index]);
  return at < 0 ? one.length - other.length : one[at]! - (other[at] ?? -1);
}
