import { expect, test } from 'vitest';
import { EquationAction } from '#platform/engine';
import { actionOf, typedSign } from './equation-keys.ts';

const held = { ctrlKey: false, altKey: false, metaKey: false, shiftKey: false };

test.each([
  ['a letter', { triggeringKey: 'x' }, 'x'],
  ['a capital letter', { triggeringKey: 'X', shiftKey: true }, 'X'],
  ['a shortcut', { triggeringKey: 'x', ctrlKey: true }, undefined],
  ['a shortcut on macOS', { triggeringKey: 'x', metaKey: true }, undefined],
  ['a brace that needs AltGr', { triggeringKey: '{', ctrlKey: true, altKey: true }, '{'],
  ['Control and Alt with a letter', { triggeringKey: 'x', ctrlKey: true, altKey: true }, undefined],
  ['a key that writes nothing', { triggeringKey: 'F5' }, undefined],
  ['the keypad’s division key', { triggeringKey: '/', normalizedKey: 'Divide' }, '÷'],
  ['the keypad’s multiplication key', { triggeringKey: '*', normalizedKey: 'Multiply' }, '×'],
  ['a German circumflex key', { triggeringKey: 'Dead', triggeringCode: 'Backquote' }, '^'],
  ['a Spanish circumflex key', { triggeringKey: 'Dead', triggeringCode: 'BracketLeft', shiftKey: true }, '^'],
  ['an accent key for a derivative', { triggeringKey: 'Dead', triggeringCode: 'Equal' }, "'"],
])('typing in an equation gives the correct character: %s', (_, press, sign) => {
  expect(typedSign({ normalizedKey: press.triggeringKey, triggeringCode: '', ...held, ...press })).toBe(sign);
});

test('a letter typed after a circumflex key has no accent in the exponent', () => {
  expect(typedSign({ triggeringKey: 'â', normalizedKey: 'Â', triggeringCode: 'KeyA', ...held }, true)).toBe('a');
});

test.each([
  ['ArrowLeft', {}, EquationAction.MoveCursorLeft],
  ['ArrowLeft', { shiftKey: true }, EquationAction.SelectLeft],
  ['Enter', { shiftKey: true }, EquationAction.NewLine],
  ['A', { ctrlKey: true }, EquationAction.SelectLine],
  ['A', {}, undefined],
])('%s with %o triggers the action %j', (normalizedKey, modifiers, action) => {
  expect(actionOf({ normalizedKey, ...held, ...modifiers })).toBe(action);
});
