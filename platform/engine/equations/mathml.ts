import { MmlFactory } from '@mathjax/src/js/core/MmlTree/MmlFactory.js';
import { type MmlNode, TEXCLASS, type TextNode } from '@mathjax/src/js/core/MmlTree/MmlNode.js';
import { type Cursor, takesLimits } from './cursor.ts';
import {
  type Atom,
  type Equation,
  isScript,
  isStructure,
  type Line,
  type Structure,
  type StructureName,
} from './equation.ts';
import { endsBase, endsOperand, fencesOf } from './fences.ts';
import { functionsOf } from './functions.ts';
import { classOf, decimalComma, isRest } from './signs.ts';
import { alignmentOf } from './write-tex.ts';

/** A horizontal position within a node: 0 is its left edge, 1 its right one. */
export interface Edge {
  readonly node: MmlNode;
  readonly share: number;
}

/** A typeset line: the node that has its size, and the edges of each atom. */
interface SetLine {
  /** Caret position at the beginning of the line. */
  readonly start: Cursor;
  readonly node: MmlNode;
  readonly atoms: { left: Edge; right: Edge }[];
}

export interface Mathml {
  readonly root: MmlNode;
  readonly lines: readonly SetLine[];
  /** Nodes of the empty lines, to be drawn as placeholders. */
  readonly empty: readonly MmlNode[];
}

type Attributes = Readonly<Record<string, string | number | boolean>>;

const factory = new MmlFactory();

const overline = '\u2015';

/** The accents over or under a line: one for single letters, one for wider content. */
const accents: Readonly<Partial<Record<StructureName, readonly [narrow: string, wide: string]>>> = {
  vector: ['→', '→'],
  hat: ['^', '^'],
  bar: ['\u00af', overline],
  tilde: ['~', '~'],
  dot: ['\u02d9', '\u02d9'],
  doubleDot: ['\u00a8', '\u00a8'],
};

const widths: Readonly<Record<string, string>> = { '\u2009': '.167em', ' ': '.333em', '\u2003': '1em' };

/** Maximum depth of nested brackets and of nested scripts. Deeper ones are set side by side. */
const maxDepth = 8;

const unreadColor = '#c0392b';

/** Converts an equation into MathML nodes for MathJax, set as in textbooks. */
export function toMathml(equation: Equation): Mathml {
  const setter = new Setter();
  return { root: setter.equation(equation), lines: setter.lines, empty: setter.empty };
}

class Setter {
  readonly lines: SetLine[] = [];
  readonly empty: MmlNode[] = [];

  equation(equation: Equation): MmlNode {
    const [only] = equation.lines;
    const content = equation.lines.length === 1 ? this.#line(only!, [0], true) : this.#grid(equation, []);
    const math = node('math', { display: 'block' }, content);
    math.setInheritedAttributes({}, true, 0, false);
    return math;
  }

  /** `isLarge` puts the limits of sums below and above them. */
  #line(line: Line, start: Cursor, isLarge: boolean): MmlNode {
    const set: SetLine = { start, node: node('mrow'), atoms: [] };
    this.lines.push(set);
    if (line.length === 0) set.node.appendChild(this.#empty());
    else this.#fill(set.node, set, line, [0, line.length], isLarge);
    return set.node;
  }

  #empty(): MmlNode {
    const space = node('mspace', { width: '.62em', height: '.62em', depth: '.08em' });
    this.empty.push(space);
    return texAtom(TEXCLASS.ORD, space);
  }

  /** Adds a range of a line to a node. */
  #fill(into: MmlNode, set: SetLine, line: Line, [from, to]: readonly [number, number], isLarge: boolean): void {
    const functions = functionsOf(line);
    const fences = fencesOf(line);
    const closing = new Set(fences.values());
    // Each pair of brackets gets a row of its own, so that it grows with its content only.
    const rows = [into];
    let at = from;
    while (at < to) {
      const start = at;
      const atom = line[at]!;
      const known = functions.get(at);
      let base: MmlNode;
      if ((fences.get(at) ?? to) < to && rows.length <= maxDepth) {
        const opened = fence(atom as string, 'prefix');
        this.#mark(set, at++, opened);
        rows.push(node('mrow', {}, opened));
        continue;
      }
      if (closing.has(at) && rows.length > 1) {
        const closed = fence(atom as string, 'postfix');
        this.#mark(set, at++, closed);
        // A script after the bracket belongs to the whole pair.
        base = rows.pop()!;
        base.appendChild(closed);
      } else if (known) {
        const letters = [...known.name].map((letter) => token('mi', letter, { mathvariant: 'normal' }));
        for (const letter of letters) this.#mark(set, at++, letter);
        base = texAtom(TEXCLASS.OP, ...letters);
      } else if (isAttached(atom)) base = this.#empty();
      else {
        base = isStructure(atom) ? this.#structure(atom, [...set.start, at], isLarge) : this.#sign(atom, line, at);
        this.#mark(set, at++, base);
      }
      for (let count = 0; count < maxDepth && at < to && isAttached(line[at]); count++) {
        if (at > start && !endsBase(line, at)) break;
        const end = endOfScripts(line, at);
        base = this.#scripted(base, set, line, [start, at, end], isLarge);
        at = end;
      }
      rows.at(-1)!.appendChild(base);
    }
  }

  #mark(set: SetLine, at: number, of: MmlNode): void {
    set.atoms[at] = { left: { node: of, share: 0 }, right: { node: of, share: 1 } };
  }

  /** Adds to a base, which begins at `first`, the primes and the script that follow it from `from` to `end`. */
  #scripted(
    base: MmlNode,
    set: SetLine,
    line: Line,
    [first, from, end]: readonly [number, number, number],
    isLarge: boolean,
  ): MmlNode {
    const last = line[end - 1]!;
    const script = isScript(last) ? last : undefined;
    const lines = script?.lines.map((each, at) => this.#line(each, [...set.start, end - 1, at], false)) ?? [];
    const low = script?.name === 'power' ? undefined : lines[0];
    let high = script?.name === 'power' ? lines[0] : lines[1];
    const primes = line.slice(from, script ? end - 1 : end).map((_, at) => {
      const prime = token('mo', '′', { mathvariant: '-tex-variant' });
      this.#mark(set, from + at, prime);
      return prime;
    });
    if (primes.length > 0) high = node('mrow', {}, ...primes, ...(high ? [high] : []));
    const hasLimits = isLarge && takesLimits(line, from);
    const names = hasLimits ? (['munder', 'mover', 'munderover'] as const) : (['msub', 'msup', 'msubsup'] as const);
    const kind = low && high ? names[2] : low ? names[0] : names[1];
    const whole = node(kind, {}, base, ...(low ? [low] : []), ...(high ? [high] : []));
    if (script) {
      const isBeside = !hasLimits && first < from;
      set.atoms[end - 1] = {
        left: { node: isBeside ? base : whole, share: isBeside ? 1 : 0 },
        right: { node: whole, share: 1 },
      };
    }
    if (hasLimits) set.atoms[first] = { ...set.atoms[first]!, left: { node: whole, share: 0 } };
    return hasLimits ? texAtom(TEXCLASS.OP, whole) : whole;
  }

  #sign(sign: string, line: Line, at: number): MmlNode {
    const sort = classOf(sign);
    if (sort === 'letter') return this.#letter(sign, line, at);
    if (sort === 'digit') return token('mn', sign === decimalComma ? ',' : sign);
    if (sort === 'space') return space(widths[sign]!);
    if (sort === 'unread') return token('mtext', isRest(sign) ? '…' : sign, { mathcolor: unreadColor });
    if (sort === 'large' || sort === 'integral') return token('mo', sign, { movablelimits: false });
    if (/[…⋯⋮⋱]/.test(sign)) return token('mo', sign);
    // The bar in { x | x > 0 } has space around it, the one in P(A|B) has none.
    if (sort === 'bar' && line.lastIndexOf('{', at) > line.lastIndexOf('}', at)) {
      const bar = token('mo', sign, { stretchy: false });
      bar.setProperty('texClass', TEXCLASS.REL);
      bar.texClass = TEXCLASS.REL;
      return bar;
    }
    if (sign === '∂') return token('mi', sign, { mathvariant: 'italic' });
    if (sort === 'plain' || sign === '/' || sort === 'bar') return token('mi', sign, { mathvariant: 'normal' });
    return token('mo', sign, { stretchy: false });
  }

  /** Capital Greek letters are upright, and so are letters of other scripts. */
  #letter(sign: string, line: Line, at: number): MmlNode {
    const isItalic = /^[\p{Script=Latin}α-ωϑ-ϵ]$/u.test(sign) && !/[ℝℕℤℚℂℙ]/.test(sign);
    const letter = token('mi', sign, { mathvariant: isItalic ? 'italic' : 'normal' });
    return isDifferential(line, at) ? node('mrow', {}, space('.167em'), letter) : letter;
  }

  #structure(structure: Structure, place: Cursor, isLarge: boolean): MmlNode {
    const { name, lines } = structure;
    const set = (at: number, isLineLarge = false) => this.#line(lines[at]!, [...place, at], isLineLarge);
    switch (name) {
      case 'fraction':
        return node('mfrac', {}, set(0), set(1));
      case 'binomial': {
        const stack = node('mfrac', { linethickness: 0 }, set(0), set(1));
        return node('mrow', {}, fence('(', 'prefix'), stack, fence(')', 'postfix'));
      }
      case 'root':
        return node('msqrt', {}, set(0, isLarge));
      case 'nthRoot': {
        const small = set(0);
        return node('mroot', {}, set(1, isLarge), small);
      }
      case 'matrix':
      case 'equation':
        return this.#grid(structure, place);
      case 'cases':
        return node('mrow', {}, fence('{', 'prefix'), space('.15em'), this.#grid(structure, place));
      case 'text':
        return this.#text(lines[0]!, [...place, 0]);
      case 'underline': {
        const under = token('mo', overline, { stretchy: true, accent: true });
        return texAtom(TEXCLASS.ORD, node('munder', {}, set(0, isLarge), under));
      }
      default:
        return this.#accented(name, lines[0]!, set(0, isLarge));
    }
  }

  #accented(name: StructureName, line: Line, base: MmlNode): MmlNode {
    const [narrow, wide] = accents[name]!;
    const isWide = line.length > 1;
    const stretchy = isWide && name !== 'dot' && name !== 'doubleDot';
    const accent = token('mo', isWide ? wide : narrow, { accent: true, stretchy });
    accent.setProperty('mathaccent', !isWide);
    return texAtom(TEXCLASS.ORD, node('mover', {}, base, accent));
  }

  #text(line: Line, start: Cursor): MmlNode {
    const set: SetLine = { start, node: node('mrow'), atoms: [] };
    this.lines.push(set);
    if (line.length === 0) set.node.appendChild(this.#empty());
    for (const word of wordsOf(line.map(String))) {
      const text = word === ' ' ? space('.333em') : token('mtext', word, isJoined(word) ? { fontfamily: 'serif' } : {});
      const { length } = [...word];
      const isBackwards = /[\p{Script=Arabic}\p{Script=Hebrew}]/u.test(word);
      const edge = (offset: number) => ({ node: text, share: (isBackwards ? length - offset : offset) / length });
      for (let at = 0; at < length; at++) set.atoms.push({ left: edge(at), right: edge(at + 1) });
      set.node.appendChild(text);
    }
    return set.node;
  }

  #grid({ name, lines, columns = 1 }: Structure, place: Cursor): MmlNode {
    const isEquation = name === 'equation';
    const alignment = isEquation ? alignmentOf(lines) : [];
    const cells = lines.map((line, at) => {
      if (!isEquation) return [cell(this.#line(line, [...place, at], false))];
      const set: SetLine = { start: [...place, at], node: node('mrow'), atoms: [] };
      this.lines.push(set);
      const right = node('mrow');
      const middle = alignment[at]!;
      this.#fill(set.node, set, line, [0, middle], true);
      // The strut gives an empty cell its height, and makes the relation symbol keep its distance from the left side.
      const strut = node('mspace', { width: '0', height: '.7em', depth: '.2em' });
      right.appendChild(texAtom(TEXCLASS.ORD, strut));
      this.#fill(right, set, line, [middle, line.length], true);
      return [cell(set.node), cell(right)];
    });
    const width = isEquation ? 1 : columns;
    const rows = Array.from({ length: Math.ceil(cells.length / width) }, (_, row) =>
      node('mtr', {}, ...cells.slice(row * width, (row + 1) * width).flat()),
    );
    const attributes: Readonly<Record<string, Attributes>> = {
      equation: { displaystyle: true, columnalign: 'right left', columnspacing: '0em', rowspacing: '.35em' },
      cases: { columnalign: 'left', columnspacing: '1em', rowspacing: '.25em' },
      matrix: { columnspacing: '1em', rowspacing: '.3em' },
    };
    return node('mtable', attributes[name]!, ...rows);
  }
}

/** Groups letters into words: those of scripts that join letters or run from right to left must be set together. */
function wordsOf(letters: readonly string[]): string[] {
  const words: string[] = [];
  letters.forEach((letter, at) => {
    const isInside = letter === ' ' && isJoined(letters[at + 1] ?? '');
    if ((isJoined(letter) || isInside) && isJoined(words.at(-1) ?? '')) words[words.length - 1] += letter;
    else words.push(letter);
  });
  return words;
}

function isJoined(text: string): boolean {
  return /[\p{L}\p{M}]/u.test(text) && !/[\p{Script=Latin}\p{Script=Greek}\p{Script=Cyrillic}]/u.test(text);
}

function isAttached(atom: Atom | undefined): boolean {
  return atom === '′' || isScript(atom);
}

/** The offset after any primes, and a script that follows them. */
function endOfScripts(line: Line, at: number): number {
  let end = at;
  while (line[end] === '′') end++;
  return isScript(line[end]) ? end + 1 : end;
}

function cell(content: MmlNode): MmlNode {
  return node('mtd', {}, content);
}

/** Whether a letter is the d in front of an integral's variable, which gets some space before it. */
function isDifferential(line: Line, at: number): boolean {
  const next = line[at + 1];
  const isBeforeLetter = next !== undefined && !isStructure(next) && classOf(next) === 'letter';
  const hasIntegral = () => line.slice(0, at).some((atom) => !isStructure(atom) && classOf(atom) === 'integral');
  return line[at] === 'd' && isBeforeLetter && endsOperand(line, at) && hasIntegral();
}

function fence(sign: string, form: 'prefix' | 'postfix'): MmlNode {
  return token('mo', sign, { fence: true, stretchy: true, symmetric: true, form });
}

function node(kind: string, attributes: Attributes = {}, ...children: readonly MmlNode[]): MmlNode {
  return factory.create(kind, { ...attributes }, [...children]);
}

function space(width: string): MmlNode {
  return node('mspace', { width });
}

function texAtom(texClass: number, ...children: readonly MmlNode[]): MmlNode {
  const atom = node('TeXAtom', {}, ...children);
  atom.texClass = texClass;
  atom.setProperty('texClass', texClass);
  return atom;
}

function token(kind: string, text: string, attributes: Attributes = {}): MmlNode {
  const content = factory.create('text') as unknown as TextNode;
  return node(kind, attributes, content.setText(text) as unknown as MmlNode);
}
