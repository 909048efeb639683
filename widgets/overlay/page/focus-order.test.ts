// @vitest-environment jsdom
import { expect, test } from 'vitest';
import { focusStepForKey, moveFocusCyclic } from './focus-order.ts';

test('moving the focus skips hidden and disabled controls, and wraps around at both ends', () => {
  // Only canvas, settings and close can take the focus, in this order. The other three are
  // disabled, have a negative tabindex or are hidden from screen readers.
  document.body.innerHTML = `<canvas tabindex="0" id="canvas"></canvas><button disabled></button><div tabindex="-1"></div>
    <button aria-hidden="true"></button><button id="settings"></button><button id="close"></button>`;
  const { body } = document;
  const move = (from: Element | null, step: number) => {
    moveFocusCyclic(body, from, step);
    return document.activeElement?.id;
  };
  expect(move(null, 1)).toBe('canvas');
  // Without a starting element, a step back begins at the last control.
  expect(move(null, -1)).toBe('close');
  expect(move(document.querySelector('#close'), 1)).toBe('canvas');
  expect(move(document.querySelector('#canvas'), 1)).toBe('settings');
  // From index 0 the result is (0 - 1) % 3 = -1, which at() reads as the last element.
  expect(move(document.querySelector('#canvas'), -1)).toBe('close');
});

// Only the horizontal arrows depend on the page's direction. Keys other than arrows give 0.
test.each([
  ['ArrowRight', 1, -1],
  ['ArrowLeft', -1, 1],
  ['ArrowDown', 1, 1],
  ['ArrowUp', -1, -1],
  ['a', 0, 0],
])('%s moves the focus by %i, and by %i on a right-to-left page', (key, ltr, rtl) => {
  expect([focusStepForKey(key, 'ltr'), focusStepForKey(key, 'rtl')]).toEqual([ltr, rtl]);
});
