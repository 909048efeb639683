import { expect, test } from 'vitest';
import { EquationAction } from '#platform/engine';
import { actionOf, typedSign } from './equation-keys.ts';

const held = { ctrlKey: false, altKey: false, metaKey: false, shiftKey: false };

test.each([
  ['a letter', { triggeringKey: 'x' }, 'x'],
  ['a capital one', { triggeringKey: 'X', shiftKey: true }, 'X'],
  ['a shortcut', { triggeringKey: 'x', ctrlKey: true }, undefined],
  ['a shortcut of a Mac', { triggeringKey: 'x', metaKey: true }, undefined],
  ['a brace that needs AltGr', { triggeringKey: '{', ctrlKey: true, altKey: true }, '{'],
  ['Control and Alt with a letter', { triggeringKey: 'x', ctrlKey: true, altKey: true }, undefined],
  ['a key that writes nothing', { triggeringKey: 'F5' }, undefined],
  ['the keypad’s way to divide', { triggeringKey: '/', normalizedKey: 'Divide' }, '÷'],
  ['the keypad’s way to multiply', { triggeringKey: '*', normalizedKey: 'Multiply' }, '×'],
  ['the roof of a German keyboard', { triggeringKey: 'Dead', triggeringCode: 'Backquote' }, '^'],
  ['that of a Spanish one', { triggeringKey: 'Dead', triggeringCode: 'BracketLeft', shiftKey: true }, '^'],
  ['an accent that means a derivative', { triggeringKey: 'Dead', triggeringCode: 'Equal' }, "'"],
])('%s', (_, press, sign) => {
  expect(typedSign({ normalizedKey: press.triggeringKey, triggeringCode: '', ...held, ...press })).toBe(sign);
});

test('the power after a dead key is its letter alone', () => {
  expect(typedSign({ triggeringKey: 'â', normalizedKey: 'Â', triggeringCode: 'KeyA', ...held }, true)).toBe('a');
});

test.each([
  ['ArrowLeft', {}, EquationAction.MoveCursorLeft],
  ['ArrowLeft', { shiftKey: true }, EquationAction.SelectLeft],
  ['Enter', { shiftKey: true }, EquationAction.NewLine],
  ['A', { ctrlKey: true }, EquationAction.SelectLine],
  ['A', {}, undefined],
])('what %s with %o does', (normalizedKey, modifiers, action) => {
  expect(actionOf({ normalizedKey, ...held, ...modifiers })).toBe(action);
});
