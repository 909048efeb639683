import { isStructure, type Line } from './equation.ts';
import { classOf } from './signs.ts';

/**
 * Pairs of brackets in a line, as a map from the offset of each opening one to that of its closing one. A bar closes
 * the previous bar if an operand ends before it. The two brackets of a pair may differ, as in half-open intervals.
 */
export function fencesOf(line: Line): ReadonlyMap<number, number> {
  const fences = new Map<number, number>();
  const open: { at: number; isBar: boolean }[] = [];
  line.forEach((atom, at) => {
    const sort = isStructure(atom) ? undefined : classOf(atom);
    if (sort === 'open') open.push({ at, isBar: false });
    else if (sort === 'close') {
      // Unclosed bars are plain symbols.
      while (open.at(-1)?.isBar) open.pop();
      const last = open.pop();
      if (last) fences.set(last.at, at);
    } else if (sort === 'bar') {
      const last = open.at(-1);
      if (last?.isBar && line[last.at] === atom && endsOperand(line, at)) {
        open.pop();
        fences.set(last.at, at);
      } else open.push({ at, isBar: true });
    }
  });
  return fences;
}

/** Whether the atom before an offset can have an index and a power. */
export function endsBase(line: Line, at: number): boolean {
  const before = line[at - 1];
  return endsOperand(line, at) || (!isStructure(before) && /large|integral|arrow/.test(classOf(before ?? '=')));
}

/** Whether an operand ends before an offset. */
export function endsOperand(line: Line, at: number): boolean {
  const before = line[at - 1];
  if (before === undefined) return false;
  if (isStructure(before)) return true;
  return ['letter', 'digit', 'plain', 'close', 'bar', 'prime', 'unread'].includes(classOf(before));
}
