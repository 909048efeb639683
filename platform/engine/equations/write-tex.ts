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
    // Separate a letter from a command, or it would become part of its name.
    tex += /\\[a-zA-Z]+$/.test(tex) && /^[a-zA-Z]/.test(next) ? ` ${next}` : next;
  };
  for (let at = 0; at < line.length; at++) {
    const atom = line[at]!;
    const known = functions.get(at);
    if (known) {
      add(texOfFunction(known.name));
      at += known.name.length - 1;
    } else if (isStructure(atom)) {
      // An empty group keeps two successive scripts apart.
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
    // A closing bracket in the degree would end it early.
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
    // Without the braces, an empty last row would be lost.
    return at % columns === 0
      ? lines
          .slice(at, at + columns)
          .map(lineToTex)
          .join('&') || '{}'
      : [];
  });
  // TeX would read a bracket right after a line break as the height of that break.
  const text = rows.join('\\\\').replaceAll('\\\\[', '\\\\{}[');
  return `\\begin{${environment}}${text}\\end{${environment}}`;
}

/**
 * Offsets at which the lines of an equation are aligned: their first relation symbols. A line without one is aligned at
 * its end; if no line has one, all are aligned at the left.
 */
export function alignmentOf(lines: readonly Line[]): number[] {
  const places = lines.map(relationIn);
  const hasAny = places.some((place) => place >= 0);
  return places.map((place, at) => (place >= 0 ? place : hasAny ? lines[at]!.length : 0));
}

/** The first relation symbol outside brackets, or -1. */
function relationIn(line: Line): number {
  const fences = fencesOf(line);
  for (let at = 0; at < line.length; at = (fences.get(at) ?? at) + 1) {
    const atom = line[at]!;
    if (!isStructure(atom) && classOf(atom) === 'relation') return at;
  }
  return -1;
}

/** Whether an atom is so tall that brackets must grow with it. */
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
