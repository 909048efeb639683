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
  ['a full bar takes only swaps', 'abcdef|gh', [false, true]],
  ['the last tool of the bar stays by itself', 'a|gh', [true, false]],
  ['the last tool of the popup stays by itself', 'abc|g', [false, true]],
  ['else tools move freely', 'abc|gh', [false, false]],
])('%s', (_, list, expected) =>
  expect([DndZone.MENU_BAR, DndZone.APPS_MENU].map((zone) => isSwapMode(tools(list), zone))).toEqual(expected),
);

test('moves and swaps keep every tool once', () => {
  expect(text(moveAcross(tools('abc|gh'), 'g', 9))).toBe('abcg|h');
  expect(text(moveAcross(tools('abc|gh'), 'b', -1))).toBe('ac|bgh');
  expect(text(swapTools(tools('abcdef|gh'), 'h', 'c')!)).toBe('abhdef|gc');
  expect(swapTools(tools('abc|gh'), 'a', 'b')).toBeUndefined();
  expect(swapTools(tools('abc|gh'), 'a', 'gone')).toBeUndefined();
});

describe('a tool lifted by the keyboard', () => {
  test.each([
    ['moves along the bar', 'abc|gh', 'a', '>', 'bac|gh', undefined],
    ['stays at the end of the bar', 'abc|gh', 'c', '>', 'abc|gh', undefined],
    ['stays at the start of the popup', 'abc|gh', 'g', '<', 'abc|gh', undefined],
    ['goes from the bar to the end of the popup', 'abc|gh', 'a', '<', 'bc|gha', undefined],
    ['goes from the popup to the start of the bar', 'abc|gh', 'h', '>', 'habc|g', undefined],
    ['the only one of the bar offers the last of the popup', 'a|gh', 'a', '<', 'a|gh', 'h'],
    ['and walks on to the first, where it ends', 'a|gh', 'a', '<<<', 'a|gh', 'g'],
    ['and comes back to its own place', 'a|gh', 'a', '<>', 'a|gh', undefined],
    ['the only one of the popup offers the first of the bar', 'abc|g', 'g', '>', 'abc|g', 'a'],
    ['and ends at the last', 'abc|g', 'g', '>>>>', 'abc|g', 'c'],
    ['into a full bar it only swaps', 'abcdef|gh', 'h', '>>', 'abcdef|gh', 'b'],
    ['and comes back', 'abcdef|gh', 'h', '>><<', 'abcdef|gh', undefined],
  ])('%s', (_, list, lifted, steps, expected, swapTarget) => {
    let move: ReturnType<typeof stepKeyboardMove> = { containers: tools(list), swapTarget: undefined };
    for (const step of steps) {
      move = stepKeyboardMove(move.containers, lifted, step === '>' ? 1 : -1, move.swapTarget);
    }
    expect([text(move.containers), move.swapTarget]).toEqual([expected, swapTarget]);
  });
});
