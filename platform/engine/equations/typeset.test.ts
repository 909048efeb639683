import { expect, test } from 'vitest';
import { caretBox, cursorAt } from './carets.ts';
import { readTex } from './read-tex.ts';
import { stopsOf } from './stops.fixture.ts';
import { typeset } from './typeset.ts';

test.each([
  'x=\\frac{-b\\pm\\sqrt{b^{2}-4ac}}{2a}',
  "f'(x)=\\lim_{h\\to0}\\frac{f(x+h)-f(x)}{h}",
  '\\left(\\begin{matrix}1&2\\\\3&4\\end{matrix}\\right)^{2}+_{i}^{j}',
  '\\begin{aligned}2x&=4\\\\x&=2\\end{aligned}',
  '\\text{50 km مساحة المثلث}\\sqrt[3]{x_{i}}\\vec{AB}\\foo|x|',
])('a tap at any caret position of %s puts the caret there', (tex) => {
  const equation = readTex(tex);
  const set = typeset(equation);
  for (const stop of stopsOf(equation)) {
    const { left, top, bottom } = caretBox(set, stop);
    expect(left).toBeGreaterThanOrEqual(set.box.left - 0.1);
    expect(left).toBeLessThanOrEqual(set.box.right + 0.1);
    const found = caretBox(set, cursorAt(equation, set, { x: left, y: (top + bottom) / 2 }));
    expect(Math.abs(found.left - left), `${stop}`).toBeLessThan(0.2);
  }
});

test('very long equations are drawn in limited time, and unreadable parts have another colour', () => {
  // The time of a busy computer belongs to others too, so only the work of this process counts.
  const start = process.cpuUsage();
  for (const tex of ['-'.repeat(10_000), '('.repeat(5_000), 'x^'.repeat(3_000), "'".repeat(9_000)]) {
    expect(typeset(readTex(tex)).outlines.length).toBeGreaterThan(0);
  }
  const { user, system } = process.cpuUsage(start);
  expect((user + system) / 1000).toBeLessThan(10_000);
  expect(typeset(readTex('\\href{x}')).outlines.map(({ color }) => color === undefined)).toEqual([false, true]);
}, 120_000);
