import { expect, test } from 'vitest';
import { LiveInk } from './live-ink.ts';

/** Samples of a pointer that moves to and fro over this distance with each sample. */
const samplesOf = (count: number, distance: number) =>
  Array.from({ length: count }, (_, at) => [at % 2 === 0 ? 0 : distance, 0, at, 0.5]).flat();

test.each([
  // A message comes every 50 ms.
  ['all of ten seconds of writing', 200, 12, 5],
  ['all of eight seconds of wild scribbling', 160, 12, 40],
  ['only the beginning of a line that never ends', 2000, 12, 40],
  ['no lines across the whole slide with each sample', 20, 100, 1500],
  ['no thousands of samples at one place', 20, 4000, 0],
])('of the unfinished lines of a guest, a page draws %s', (expected, messages, count, distance) => {
  const ink = new LiveInk();
  const drawn = Array.from({ length: messages }, (_, at) => ink.use('line', samplesOf(count, distance), at * 50));
  const share = drawn.every(Boolean) ? 'all' : drawn[0] ? 'only the beginning' : drawn.some(Boolean) ? 'some' : 'no';
  expect(expected.startsWith(share), share).toBe(true);
});

test('new lines are drawn after a long one has ended, but no more at once', () => {
  const ink = new LiveInk();
  const wild = samplesOf(20, 1400);
  expect([0, 1, 2].map((at) => ink.use(`${at}`, wild, at))).toEqual([true, false, false]);
  ink.end('0');
  expect([ink.use('3', wild, 50), ink.use('4', wild, 1100)]).toEqual([false, true]);
});
