import { expect, test } from 'vitest';
import { clampControlPosition, findTurn } from './control-position.ts';

const screen = { width: 1920, height: 1080 };
const lying = { screen, control: { width: 736, height: 50 } };
const low = { ...lying, screen: { width: 1024, height: 500 } };
const upright = { screen, control: { width: 50, height: 736 } };

test.each([
  ['without a saved position, the bar is at the bottom, in the middle', undefined, lying, { x: 592, y: 980 }],
  ['the bar keeps a distance from every edge', { x: -40, y: 2000 }, lying, { x: 8, y: 1022 }],
  [
    'on a small screen, the top left corner of the bar is visible',
    { x: 50, y: 50 },
    { ...lying, screen: { width: 300, height: 40 } },
    { x: 8, y: 8 },
  ],
])('%s', (_, wanted, dimensions, expected) => {
  expect(clampControlPosition(wanted, dimensions)).toEqual(expected);
});

test.each([
  [
    'a horizontal bar turns at the left edge',
    { x: -40, y: 500 },
    false,
    lying,
    { edge: 'left', place: { x: 8, y: 157 } },
  ],
  [
    'a horizontal bar turns at the right edge',
    { x: 2000, y: 500 },
    false,
    lying,
    { edge: 'right', place: { x: 1862, y: 157 } },
  ],
  ["a horizontal bar doesn't turn at the top edge", { x: 500, y: -40 }, false, lying, undefined],
  ["a horizontal bar doesn't turn on a low screen", { x: -40, y: 200 }, false, low, undefined],
  ['a vertical bar turns at the top edge', { x: 900, y: 0 }, true, upright, { edge: 'top', place: { x: 557, y: 8 } }],
  ["a vertical bar doesn't turn at the left edge", { x: -40, y: 200 }, true, upright, undefined],
])('%s', (_, pointer, isVertical, dimensions, expected) => {
  expect(findTurn(pointer, isVertical, dimensions)).toEqual(expected);
});
