import { expect, test } from 'vitest';
import type { EnginePlayerState } from '#platform/engine';
import { barPlaces } from './bar-layout.ts';

const at = (uniqueId: string, x: number, y: number, width: number, height: number) =>
  ({ uniqueId, kind: 'film', boundingRect: { origin: { x, y }, size: { width, height } } }) as EnginePlayerState;
const window = { width: 1500, height: 800 };

test.each([
  ['below their object', [at('a', 400, 100, 400, 300)], undefined, [[600, 414]]],
  ['lower if the bar of the selection is there', [at('a', 400, 20, 400, 300)], 'a', [[600, 416]]],
  ['within the window', [at('a', -900, 100, 400, 2000)], undefined, [[247, 585]]],
  [
    'above other controls',
    [at('a', 400, 100, 400, 300), at('b', 420, 110, 400, 300)],
    undefined,
    [
      [600, 414],
      [620, 346],
    ],
  ],
])('media controls are placed %s', (_, players, lowered, expected) => {
  expect([...barPlaces(players, window, lowered).values()].map(({ x, y }) => [x, y])).toEqual(expected);
});
