import { isStructure, type Line } from './equation.ts';
import { classOf } from './signs.ts';

/**
 * Which brackets of a line belong together: the place of each opening one leads to that of its closing one. A bar closes
 * what a bar has opened, unless there is nothing between them that could end there. One half of an interval may be
 * another bracket than the other half.
 */
export function fencesOf(line: Line): ReadonlyMap<number, number> {
  const fences = new Map<number, number>();
  const open: { at: number; isBar: boolean }[] = [];
  line.forEach((atom, at) => {
    const sort = isStructure(atom) ? undefined : classOf(atom);
    if (sort === 'open') open.push({ at, isBar: false });
    else if (sort === 'close') {
      // Bars that nothing closes stand for themselves.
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

/** Whether what ends before a place can have an index and a power. */
export function endsBase(line: Line, at: number): boolean {
  const before = line[at - 1];
  return endsOperand(line, at) || (!isStructure(before) && /large|integral|arrow/.test(classOf(before ?? '=')));
}

/** Whether something that can be reckoned with ends before a place. */
export function endsOperand(line: Line, at: number): boolean {
  const before = line[at - 1];
  if (before === undefined) return false;
  if (isStructure(before)) return true;
  return ['letter', 'digit', 'plain', 'close', 'bar', 'prime', 'unread'].includes(classOf(before));
}
