import { type Cursor, isStop } from './cursor.ts';
import { type Atom, type Equation, isStructure, type Structure } from './equation.ts';

/** All possible caret positions, line by line. */
export function stopsOf(equation: Equation): Cursor[] {
  const stops: Cursor[] = [];
  const add = (structure: Structure, start: Cursor) => {
    structure.lines.forEach((line, number) => {
      for (let offset = 0; offset <= line.length; offset++) {
        const cursor = [...start, number, offset];
        if (isStop(line, offset)) stops.push(cursor);
        const atom: Atom | undefined = line[offset];
        if (isStructure(atom)) add(atom, cursor);
      }
    });
  };
  add(equation, []);
  return stops;
}
