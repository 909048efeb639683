import { expect, test } from 'vitest';
import { Outline } from './outline.ts';

const write = (path: string) => Outline.from(path).write([1, 0, 0, 1, 0, 0]).trim().split('\n');

test.each([
  ['lines are absolute, relative or along an axis', 'M1 2l3,4H10v-2z', ['1 2 m', '4 6 l', '10 6 l', '10 4 l', 'h']],
  ['further points of a move command become lines', 'm1-2 3.5.5', ['1 -2 m', '4.5 -1.5 l']],
  ['a smooth curve continues the previous curve', 'M0 0Q3 3 6 0T12 0', ['0 0 m', '2 2 4 2 6 0 c', '8 -2 10 -2 12 0 c']],
  ['a smooth curve without a previous curve starts at its own first point', 'M0 0S3 3 6 0', ['0 0 m', '0 0 3 3 6 0 c']],
  ['everything after an invalid command is left out', 'M0 0L5', ['0 0 m']],
])('%s', (_, path, operators) => expect(write(path)).toEqual(operators));

test.each([
  ['half a circle', 'M0 0A5 5 0 0 1 10 0', ['5 -5', '10 0']],
  ['half a circle in the other direction', 'M0 0A5 5 0 0 0 10 0', ['5 5', '10 0']],
  ['flags without spaces, and a radius that is too small', 'M0 0a1 1 0 0110 0', ['5 -5', '10 0']],
  ['three quarters of a circle', 'M0 5A5 5 0 1 1 5 10', ['5 0', '10 5', '5 10']],
])('an arc becomes curves of up to 90 degrees: %s', (_, path, places) => {
  const ends = write(path).flatMap((line) => /(\S+ \S+) c$/.exec(line)?.[1] ?? []);
  expect(ends).toEqual(places);
});
