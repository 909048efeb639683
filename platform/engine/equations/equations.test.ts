import { describe, expect, test } from 'vitest';
import { EquationStructure } from '../vocabulary.ts';
import { type ArrowDirection, type Cursor, endOf, moved } from './cursor.ts';
import {
  clear,
  deleteBackward,
  deleteForward,
  type EditedEquation,
  insertEquation,
  insertStructure,
  newLine,
  selectedOf,
  tidied,
} from './editing.ts';
import { toEquation } from './equation.ts';
import { isReadable, readTex } from './read-tex.ts';
import { extend, selectBetween } from './selecting.ts';
import { stopsOf } from './stops.fixture.ts';
import { build, type } from './typing.ts';
import { writeTex } from './write-tex.ts';

const ways: Readonly<Record<string, ArrowDirection>> = { '←': 'left', '→': 'right', '↑': 'up', '↓': 'down' };

/** Types into an empty equation; ⌫ deletes and ⏎ starts a new line. A number inserts a structure. */
function press(keys: readonly (string | EquationStructure)[]): EditedEquation {
  let written = clear();
  for (const key of keys) {
    const way = ways[key];
    if (typeof key === 'number') written = build(written, key);
    else if (way) written = { equation: written.equation, cursor: moved(written.equation, written.cursor, way) };
    else if (key === '⌫') written = deleteBackward(written);
    else written = key === '⏎' ? newLine(written) : type(written, key);
  }
  return written;
}

const typed = (keys: string) => press([...keys]);

describe('typing an equation', () => {
  test.each([
    ['(a+b)/2', '\\frac{a+b}{2}'],
    ['1/2 + x^2 - 3', '\\frac{1}{2}+x^{2}-3'],
    ['(a+b)/(c + d) = x_1', '\\frac{a+b}{c+d}=x_{1}'],
    ['2 1/2', '2\\ \\frac{1}{2}'],
    ['f(x) = sin x', 'f(x)=\\sin x'],
    ['f(a/b )', 'f\\left(\\frac{a}{b}\\right)'],
    ['\\alpha +\\sqrt x', '\\alpha+\\sqrt{x}'],
    ['\\sum i=0→n→i', '\\sum_{i=0}^{n}i'],
    ['\\lim x->0→sin x/x', '\\lim_{x\\rightarrow0}\\frac{\\sin x}{x}'],
    ['1+^x→2', '1+x^{2}'],
    ['x_i^2 y^3_k', 'x_{i}^{2}y^{3_{k}}'],
    ['|x| <= |a/b |', '|x|\\leq\\left|\\frac{a}{b}\\right|'],
    ['sin(x)/cos x', '\\frac{\\sin(x)}{\\cos x}'],
    ['\\matrix a→b→c→d→+1', '\\left(\\begin{matrix}a&b\\\\c&d\\end{matrix}\\right)+1'],
    ["f'(x) != 3*y", "f'(x)\\neq3\\cdot y"],
    ['\\sum i=0 n a_i', '\\sum_{i=0}^{n}a_{i}'],
    ['P(X=1)=\\sin x⏎=2', '\\begin{aligned}P(X=1)&=\\sin x\\\\&=2\\end{aligned}'],
    ['2x=4⏎x=2', '\\begin{aligned}2x&=4\\\\x&=2\\end{aligned}'],
    ['\\text 50% & more→x', '\\text{50\\% \\& more}x'],
  ])('%s gives %s', (keys, tex) => {
    expect(writeTex(typed(keys).equation)).toBe(tex);
    expect(readTex(tex)).toEqual(typed(keys).equation);
  });
});

describe('Backspace in an equation', () => {
  test.each([
    ['x^2⌫', 'x^{}'],
    ['x^2⌫⌫', 'x'],
    ['x_i^2⌫⌫', 'x_{i}'],
    ['a/b→⌫', '\\frac{a}{}'],
    ['a/b→⌫⌫', 'a'],
    ['(a+b)/c←⌫', 'a+bc'],
    ['\\sum i→n→⌫⌫⌫⌫⌫', ''],
    ['a⏎b←⌫', 'ab'],
    ['\\matrix a⌫⌫', ''],
    ['\\matrix a→→→⌫', '\\left(\\begin{matrix}a&\\end{matrix}\\right)'],
    ['⌫', ''],
  ])('%s gives "%s"', (keys, tex) => expect(writeTex(typed(keys).equation)).toBe(tex));
});

describe('arrow keys in an equation', () => {
  const equation = readTex('a\\frac{bc}{d}+\\sum_{i}^{n}x^{2}');
  test.each<[string, Cursor, ArrowDirection, Cursor]>([
    ['into a fraction', [0, 1], 'right', [0, 1, 0, 0]],
    ['from a numerator to the denominator', [0, 1, 0, 2], 'right', [0, 1, 1, 0]],
    ['out of a fraction', [0, 1, 1, 1], 'right', [0, 2]],
    ['back into a fraction', [0, 2], 'left', [0, 1, 1, 1]],
    ['down to the nearest position in a denominator', [0, 1, 0, 2], 'down', [0, 1, 1, 1]],
    ['up from a denominator to the numerator', [0, 1, 1, 0], 'up', [0, 1, 0, 0]],
    ['up into an adjacent fraction', [0, 2], 'up', [0, 1, 0, 2]],
    ['from before a sum to its lower limit', [0, 3], 'right', [0, 4, 0, 0]],
    ['from the lower limit of a sum to before the sum', [0, 4, 0, 0], 'left', [0, 3]],
    ['from the lower limit of a sum to the upper one', [0, 4, 0, 1], 'up', [0, 4, 1, 1]],
    ['up into an exponent', [0, 7], 'up', [0, 6, 0, 1]],
    ['nowhere at the end', [0, 7], 'right', [0, 7]],
    ['nowhere at the beginning', [0, 0], 'left', [0, 0]],
  ])('move %s', (_, from, way, to) => expect(moved(equation, from, way)).toEqual(to));

  test('reach every position to the right, and the same ones back to the left', () => {
    const passed: Cursor[] = [[0, 0]];
    for (let next = moved(equation, [0, 0], 'right'); next !== passed.at(-1); next = moved(equation, next, 'right')) {
      passed.push(next);
    }
    expect(passed).toHaveLength(stopsOf(equation).length);
    const back: Cursor[] = [endOf(equation)];
    for (let next = moved(equation, back[0]!, 'left'); next !== back.at(-1); next = moved(equation, next, 'left')) {
      back.push(next);
    }
    expect(back.reverse()).toEqual(passed);
  });
});

describe('Delete in an equation', () => {
  test.each([
    ['ab', [0, 0], 'b'],
    ['x^{2}', [0, 1], 'x^{2}'],
    ['x^{}y', [0, 1], 'xy'],
    ['\\sum_{}^{}x', [0, 0], 'x'],
    ['\\frac{a}{b}', [0, 0, 0, 1], '\\frac{a}{b}'],
    ['\\begin{aligned}a&\\\\b&\\end{aligned}', [0, 1], 'ab'],
  ])('%s with the cursor at %j gives %s', (tex, cursor, left) => {
    expect(writeTex(deleteForward({ equation: readTex(tex), cursor }).equation)).toBe(left);
  });
});

describe('extending a selection in an equation', () => {
  const equation = readTex('1+\\frac{ab}{c}\\sum_{i}x');
  test.each<[string, Cursor, (1 | -1)[], string]>([
    ['one character after another', [0, 0], [1, 1], '1+'],
    ['a structure as a whole', [0, 2], [1], '\\frac{ab}{c}'],
    ['backwards beyond its start', [0, 2], [1, 1, -1, -1, -1], '+'],
    ['characters within a structure', [0, 2, 0, 0], [1, 1], 'ab'],
    ['the whole structure when it goes beyond its end', [0, 2, 0, 0], [1, 1, 1], '\\frac{ab}{c}'],
    ['a sum with its limits', [0, 3], [1], '\\sum_{i}'],
    ['nothing beyond the end of the line', [0, 6], [1], ''],
  ])('selects %s', (_, cursor, steps, tex) => {
    const written = steps.reduce<EditedEquation>(extend, { equation, cursor });
    expect(writeTex(toEquation(selectedOf(written)))).toBe(tex);
  });
});

test('an equation of several lines keeps them when inserted into another', () => {
  const lines = readTex('\\begin{aligned}a&=b\\\\&=c\\end{aligned}');
  const into = (tex: string, cursor: Cursor) =>
    writeTex(insertEquation({ equation: readTex(tex), cursor }, lines).equation);
  expect(into('1+x', [0, 2])).toBe('\\begin{aligned}1+a&=b\\\\&=cx\\end{aligned}');
  expect(into('\\sqrt{}', [0, 0, 0, 0])).toBe('\\sqrt{\\begin{aligned}a&=b\\\\&=c\\end{aligned}}');
});

test('a new structure encloses the selection, and Backspace deletes a selected structure', () => {
  const equation = readTex('1+\\frac{a}{b}');
  const selected = selectBetween(equation, [0, 2, 0, 0], [0, 0]);
  expect(writeTex(insertStructure(selected, EquationStructure.Root).equation)).toBe('\\sqrt{1+\\frac{a}{b}}');
  expect(writeTex(deleteBackward(selectBetween(equation, [0, 2, 0, 0], [0, 2, 1, 1])).equation)).toBe('1+');
});

test('empty limits, exponents and lines are removed from an equation, but not an empty numerator', () => {
  expect(writeTex(tidied(readTex('\\sum_{i}^{}x^{}+\\frac{}{2}\\\\')))).toBe('\\sum_{i}x+\\frac{}{2}');
});

describe('TeX from other programs', () => {
  test.each([
    ['links, packages and macros', '\\href{javascript:a}{x}\\require{y}\\def\\a{\\a\\a}\\a'],
    ['unclosed groups', '{{{\\frac{a}{'],
    ['too many nested fractions', '\\frac{'.repeat(300)],
    ['too many cells', `\\begin{matrix}${'&'.repeat(4000)}${'\\\\'.repeat(2000)}`],
    ['closing commands without opening ones', '\\end{matrix}\\right)}}]&&\\\\_^'],
    [
      'names of built-in properties',
      '\\toString\\constructor{x}\\not\\valueOf\\begin{constructor}a\\end{constructor}\\text{\\valueOf}',
    ],
    ['control characters', 'a\u0000\u202eb\ud800'],
  ])('gives the same result when it is written and read again: %s', (_, tex) => {
    const equation = readTex(tex);
    const written = writeTex(equation);
    expect(stopsOf(equation).length).toBeLessThan(10_000);
    // Unreadable parts are kept, so writing and reading again changes nothing.
    expect(writeTex(readTex(written))).toBe(written);
  });

  test.each([
    ['\\begin{pmatrix}a&b\\\\c&d\\\\\\end{pmatrix}', '\\left(\\begin{matrix}a&b\\\\c&d\\end{matrix}\\right)'],
    ['\\dfrac12 x^\\alpha\\,\\mathbb R', '\\frac{1}{2}x^{\\alpha}\\,\\mathbb{R}'],
    ['\\displaystyle\\sum\\limits_{i=1}^n \\bigl( a_i \\bigr)', '\\sum_{i=1}^{n}(a_{i})'],
    ['\\not= \\operatorname{tg}x \\foo y', '\\neq\\operatorname{tg}x\\foo y'],
  ])('%s is written as %s', (tex, written) => expect(writeTex(readTex(tex))).toBe(written));
});

test('an equation typed with random keys is the same after writing and reading it', () => {
  const kinds = Object.values(EquationStructure);
  const keys = [..."ab12+-=/^_() |,.'\\*<⌫←→↑↓⏎xsin", ...kinds];
  let seed = 7;
  const random = () => {
    seed = (seed * 48271) % 2147483647;
    return seed;
  };
  for (let round = 0; round < 500; round++) {
    const pressed = Array.from({ length: 25 }, () => keys[random() % keys.length]!);
    const { equation } = press(pressed);
    const tex = writeTex(equation);
    if (isReadable(equation, tex)) expect(writeTex(readTex(tex)), pressed.join(' ')).toBe(tex);
  }
});
