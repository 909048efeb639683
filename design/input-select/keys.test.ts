/*
 * Checks which commands a key gives, and in which order, for open and closed lists and for single
 * and multiple choice.
 */
import { expect, test } from 'vitest';
import { fieldCommands } from './keys.ts';

// "a" opens the list because it is a single character. "Tab" and "Shift" are longer and aren't
// editing keys.
test.each([
  ['Escape', 'open single', ['close']],
  ['Escape', 'closed single', []],
  ['Enter', 'open single', ['choose']],
  ['Enter', 'open multiple', ['close']],
  ['Enter', 'closed multiple', []],
  ['ArrowDown', 'closed single', ['open', 'highlight-next']],
  ['ArrowUp', 'open multiple', ['open', 'highlight-previous']],
  [' ', 'open single', ['open']],
  [' ', 'open multiple', ['open', 'toggle']],
  ['a', 'closed single', ['open']],
  ['Backspace', 'closed single', ['open']],
  ['Tab', 'open single', []],
  ['Shift', 'open single', []],
])('the key "%s" (%s select) triggers %j', (key, state, commands) => {
  const select = { menuOpen: state.startsWith('open'), multiSelect: state.endsWith('multiple') };
  expect(fieldCommands(key, select)).toEqual(commands);
});
