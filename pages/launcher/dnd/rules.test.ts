import { describe, expect, test } from 'vitest';
import type { Tool } from '#common';
import type { MenuContainers } from '../layout/menu-containers.ts';
import { stepKeyboardMove } from './keyboard-steps.ts';
import { DndZone, isSwapMode, moveAcross, swapTools } from './zone-rules.ts';

/** "ab|cd": a and b on the bar, c and d in the Apps popup. */
function tools(text: string): MenuContainers {
  const [menuBar = [], appsMenu = []] = text.split('|').map((list) => [...list].map((id) => ({ id: id as Tool })));
  return { menuBar, appsMenu };
}

function text({ menuBar, appsMenu }: MenuContainers): string {
  return [menuBar, appsMenu].map((list) => list.map(({ id }) => id).join('')).join('|');
}

test.each([
  ['with a full bar, tools of the popup can only be swapped', 'abcdef|gh', [false, true]],
  ['the only tool of the bar can only be swapped', 'a|gh', [true, false]],
  ['the only tool of the popup can only be swapped', 'abc|g', [false, true]],
  ['otherwise, tools can be moved', 'abc|gh', [false, false]],
])('%s', (_, list, expected) =>
  expect([DndZone.MENU_BAR, DndZone.APPS_MENU].map((zone) => isSwapMode(tools(list), zone))).toEqual(expected),
);

test('after a move or a swap, every tool exists exactly once', () => {
  expect(text(moveAcross(tools('abc|gh'), 'g', 9))).toBe('abcg|h');
  expect(text(moveAcross(tools('abc|gh'), 'b', -1))).toBe('ac|bgh');
  expect(text(swapTools(tools('abcdef|gh'), 'h', 'c')!)).toBe('abhdef|gc');
  expect(swapTools(tools('abc|gh'), 'a', 'b')).toBeUndefined();
  expect(swapTools(tools('abc|gh'), 'a', 'gone')).toBeUndefined();
});

describe('a tool moved by keyboard', () => {
  test.each([
    ['moves along the bar', 'abc|gh', 'a', '>', 'bac|gh', undefined],
    ['stays at the end of the bar', 'abc|gh', 'c', '>', 'abc|gh', undefined],
    ['stays at the start of the popup', 'abc|gh', 'g', '<', 'abc|gh', undefined],
    ['goes from the bar to the end of the popup', 'abc|gh', 'a', '<', 'bc|gha', undefined],
    ['goes from the popup to the start of the bar', 'abc|gh', 'h', '>', 'habc|g', undefined],
    ['alone on the bar, can swap with the last tool of the popup', 'a|gh', 'a', '<', 'a|gh', 'h'],
    ['alone on the bar, can go no further than the first tool of the popup', 'a|gh', 'a', '<<<', 'a|gh', 'g'],
    ['alone on the bar, can go back to its own place', 'a|gh', 'a', '<>', 'a|gh', undefined],
    ['alone in the popup, can swap with the first tool of the bar', 'abc|g', 'g', '>', 'abc|g', 'a'],
    ['alone in the popup, can go no further than the last tool of the bar', 'abc|g', 'g', '>>>>', 'abc|g', 'c'],
    ['can only swap with a tool of a full bar', 'abcdef|gh', 'h', '>>', 'abcdef|gh', 'b'],
    ['can go back from a full bar', 'abcdef|gh', 'h', '>><<', 'abcdef|gh', undefined],
  ])('%s', (_, list, lifted, steps, expected, swapTarget) => {
    let move: ReturnType<typeof stepKeyboardMove> = { containers: tools(list), swapTarget: undefined };
    for (const step of steps) {
      move = stepKeyboardMove(move.containers, lifted, step === '>' ? 1 : -1, move.swapTarget);
    }
    expect([text(move.containers), move.swapTarget]).toEqual([expected, swapTarget]);
  });
});
