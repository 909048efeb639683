import { commands, wideCommands } from './commands.ts';
import { type Atom, type Equation, isGrid, isScript, isStructure, type Line, type Structure } from './equation.ts';
import { fencesOf } from './fences.ts';
import { functionsOf, texOfFunction } from './functions.ts';
import { classOf, texOfSign } from './signs.ts';

export function writeTex(equation: Equation): string {
  return equation.lines.length === 1 ? lineToTex(equation.lines[0]!) : gridToTex(equation);
}

function lineToTex(line: Line): string {
  const fences = fencesOf(line);
  const tall = new Map([...fences].filter(([open, close]) => line.slice(open + 1, close).some(isTall)));
  const closing = new Set(tall.values());
  const functions = functionsOf(line);
  let tex = '';
  const add = (next: string) => {
    // A letter would go on with the name before it.
    tex += /\\[a-zA-Z]+$/.test(tex) && /^[a-zA-Z]/.test(next) ? ` ${next}` : next;
  };
  for (let at = 0; at < line.length; at++) {
    const atom = line[at]!;
    const known = functions.get(at);
    if (known) {
      add(texOfFunction(known.name));
      at += known.name.length - 1;
    } else if (isStructure(atom)) {
      // An empty group keeps two scripts in a row from becoming one.
      add((isScript(atom) && isScript(line[at - 1]) ? '{}' : '') + structureToTex(atom));
    } else {
      if (tall.has(at)) add('\\left');
      else if (closing.has(at)) add('\\right');
      add(texOfSign(atom));
    }
  }
  return tex;
}

function structureToTex(structure: Structure): string {
  const { name, lines } = structure;
  if (isGrid(structure)) return gridToTex(structure);
  if (name === 'text') return `\\text{${lines[0]!.map(letterToTex).join('')}}`;
  const [first, second] = lines.map((line) => `{${lineToTex(line)}}`);
  if (name === 'index') return `_${first}`;
  if (name === 'power') return `^${first}`;
  if (name === 'scripts') return `_${first}^${second}`;
  if (name === 'root') return `\\sqrt${first}`;
  if (name === 'nthRoot') {
    const small = lineToTex(lines[0]!);
    // A bracket in it would end it.
    return `\\sqrt[${small.includes(']') ? first : small}]${second}`;
  }
  const isWide = lines[0]!.length > 1;
  return `\\${(isWide && wideCommands[name]) || commands[name]![0]}${first}${second ?? ''}`;
}

function gridToTex({ name, lines, columns = 1 }: Structure): string {
  const environment = name === 'equation' ? 'aligned' : name;
  const places = name === 'equation' ? alignmentOf(lines) : undefined;
  const rows = lines.flatMap((line, at) => {
    if (places) return `${lineToTex(line.slice(0, places[at]))}&${lineToTex(line.slice(places[at]))}`;
    // Without the braces, an empty cell at the end would be no row.
    return at % columns === 0
      ? lines
          .slice(at, at + columns)
          .map(lineToTex)
          .join('&') || '{}'
      : [];
  });
  // A bracket right after a line break would say how high that is.
  const text = rows.join('\\\\').replaceAll('\\\\[', '\\\\{}[');
  return `\\begin{${environment}}${text}\\end{${environment}}`;
}

/**
 * Where the lines of an equation are brought under one another: at their first sign of relation. One that has none yet
 * ends there, and where none has any they begin under one another.
 */
export function alignmentOf(lines: readonly Line[]): number[] {
  const places = lines.map(relationIn);
  const hasAny = places.some((place) => place >= 0);
  return places.map((place, at) => (place >= 0 ? place : hasAny ? lines[at]!.length : 0));
}

/** The first sign of relation that stands in no brackets. */
function relationIn(line: Line): number {
  const fences = fencesOf(line);
  for (let at = 0; at < line.length; at = (fences.get(at) ?? at) + 1) {
    const atom = line[at]!;
    if (!isStructure(atom) && classOf(atom) === 'relation') return at;
  }
  return -1;
}

/** Higher than a letter with its index, so that brackets grow with it. */
function isTall(atom: Atom): boolean {
  if (!isStructure(atom)) return classOf(atom) === 'large' || classOf(atom) === 'integral';
  const isHigh = ['fraction', 'binomial', 'matrix', 'cases', 'equation'].includes(atom.name);
  return isHigh || (atom.name !== 'text' && atom.lines.some((line) => line.some(isTall)));
}

const letters: Readonly<Record<string, string>> = {
  '\\': '\\textbackslash{}',
  '^': '\\textasciicircum{}',
  '~': '\\textasciitilde{}',
};

function letterToTex(atom: Atom): string {
  if (isStructure(atom)) return '';
  return letters[atom] ?? (/^[#$%&_{}]$/.test(atom) ? `\\${atom}` : atom);
}
