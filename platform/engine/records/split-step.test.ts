import { expect, test } from 'vitest';
import { BoardDocument } from '../document/document.ts';
import { splitStep } from './split-step.ts';
import type { Change, Step } from './step.ts';

const step = (changes: Change[]): Step => ({ time: 5, author: 'ada', changes });

function boardOf(steps: readonly Step[]): unknown {
  const document = new BoardDocument('x', (error) => {
    throw error;
  });
  for (const one of steps) document.receive(one);
  return document.records.sort((one, other) => (one.id < other.id ? -1 : 1));
}

test('the parts of a large step give the same board in any order', () => {
  const events = Object.fromEntries(Array.from({ length: 40 }, (_, at) => [`e${at}`, 'x'.repeat(100_000)]));
  const record = (id: string, more: object) => ({ type: 'put', record: { kind: 'x', id, ...more } }) as Change;
  const large = step([
    record('recording', { events, slide: 'a' }),
    ...Array.from({ length: 60 }, (_, at) => record(`o${at}`, { text: 'y'.repeat(50_000), slide: 'a' })),
    { type: 'set', id: 'o3', field: 'slide', value: 'b' },
    { type: 'set', id: 'recording', field: 'slide', value: 'c' },
    { type: 'entry', id: 'recording', field: 'events', key: 'e7' },
    { type: 'remove', id: 'o4' },
  ]);
  const pieces = splitStep(large);
  expect(pieces.length).toBeGreaterThan(5);
  expect(Math.max(...pieces.map((piece) => JSON.stringify(piece).length))).toBeLessThan(1_200_000);
  const board = boardOf([large]);
  expect(boardOf(pieces)).toEqual(board);
  expect(boardOf([...pieces, ...pieces].reverse())).toEqual(board);
  expect(splitStep(step([]))).toEqual([step([])]);
});
