/*
 * Runs two tables of cases through key naming and chord matching, which work on plain strings and
 * so need no page.
 */
import { expect, test } from 'vitest';
import { completesChord, type HotkeyChord, KeyName, normalizedKey } from '#gestures';

// Capitals and digits are returned before the code is read, so 'Z' on KeyY stays 'Z' while 'z'
// becomes 'Y'.
test.each([
  ['a', 'KeyA', 'A'],
  ['!', 'Digit1', '1'],
  ['+', 'NumpadAdd', 'Add'],
  [',', 'Comma', ','],
  [' ', 'Space', ' '],
  ['Z', 'KeyY', 'Z'],
  ['z', 'KeyY', 'Y'],
  ['Enter', 'NumpadEnter', 'Enter'],
  ['é', '', 'É'],
])('%j typed with the key %s is named %j', (key, code, name) => expect(normalizedKey(key, code)).toBe(name));

// Held keys are named without a code, so '!' isn't traced back to '1', nor '+' to the keypad.
test.each<[chord: HotkeyChord, held: string[], matches: boolean]>([
  [['Control', 'Z'], ['Control', 'z'], true],
  [['Control', 'Z'], ['z', 'Control'], true],
  [['Control', 'Z'], ['Control', 'Shift', 'Z'], true],
  [['Control', 'Z'], ['Control'], false],
  [['Control', 'Z'], ['Control', 'z', 'y'], false],
  [['1'], ['Shift', '!'], false],
  [[KeyName.NumAdd], ['+'], false],
  [[KeyName.Plus], ['+'], true],
  [['AnyKey'], ['AudioVolumeUp'], true],
  [['AlphanumericKeys'], ['7'], true],
  [['AlphabetKeys'], ['7'], false],
  [['ModifierKeys'], ['AltGraph'], true],
  [['FunctionKeys'], ['F12'], true],
  [['FunctionKeys'], ['F13'], false],
  [['ControlKeys', 'ArrowKeys'], ['Control', 'ArrowUp'], true],
])('the chord %j is completed by the held keys %j: %j', (chord, held, matches) => {
  // The last held key counts as the one just pressed, so a trailing 'y' fails Control+Z.
  expect(completesChord(chord, held.at(-1)!, held)).toBe(matches);
});
