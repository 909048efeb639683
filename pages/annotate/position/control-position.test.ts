import { expect, test } from 'vitest';
import { clampControlPosition, findTurn } from './control-position.ts';

const screen = { width: 1920, height: 1080 };
const lying = { screen, control: { width: 736, height: 50 } };
const low = { ...lying, screen: { width: 1024, height: 500 } };
const upright = { screen, control: { width: 50, height: 736 } };

test.each([
  ['without a place it stands at the bottom, in the middle', undefined, lying, { x: 592, y: 980 }],
  ['it keeps off every edge', { x: -40, y: 2000 }, lying, { x: 8, y: 1022 }],
  [
    'on a small screen its top left corner is to be seen',
    { x: 50, y: 50 },
    { ...lying, screen: { width: 300, height: 40 } },
    { x: 8, y: 8 },
  ],
])('%s', (_, wanted, dimensions, expected) => {
  expect(clampControlPosition(wanted, dimensions)).toEqual(expected);
});

test.each([
  ['a lying bar at the left edge', { x: -40, y: 500 }, false, lying, { edge: 'left', place: { x: 8, y: 157 } }],
  ['a lying bar at the right edge', { x: 2000, y: 500 }, false, lying, { edge: 'right', place: { x: 1862, y: 157 } }],
  ['a lying bar at the top edge', { x: 500, y: -40 }, false, lying, undefined],
  ['a lying bar at the left edge of a low screen', { x: -40, y: 200 }, false, low, undefined],
  ['an upright bar at the top edge', { x: 900, y: 0 }, true, upright, { edge: 'top', place: { x: 557, y: 8 } }],
  ['an upright bar at the left edge', { x: -40, y: 200 }, true, upright, undefined],
])('%s turns, or does not', (_, pointer, isVertical, dimensions, expected) => {
  expect(findTurn(pointer, isVertical, dimensions)).toEqual(expected);
});
