import { type KeyboardGestureEvent, KeyName } from '#gestures';
import { EquationAction } from '#platform/engine';

type Press = Pick<
  KeyboardGestureEvent,
  'normalizedKey' | 'triggeringKey' | 'triggeringCode' | 'ctrlKey' | 'altKey' | 'metaKey' | 'shiftKey'
>;

const actions: Readonly<Record<string, EquationAction>> = {
  [KeyName.Backspace]: EquationAction.DeleteBackward,
  [KeyName.Delete]: EquationAction.DeleteForward,
  [KeyName.ArrowLeft]: EquationAction.MoveCursorLeft,
  [KeyName.ArrowRight]: EquationAction.MoveCursorRight,
  [KeyName.ArrowUp]: EquationAction.MoveCursorUp,
  [KeyName.ArrowDown]: EquationAction.MoveCursorDown,
  Home: EquationAction.MoveCursorToStart,
  [KeyName.End]: EquationAction.MoveCursorToEnd,
  [KeyName.Enter]: EquationAction.NewLine,
  [`Shift+${KeyName.ArrowLeft}`]: EquationAction.SelectLeft,
  [`Shift+${KeyName.ArrowRight}`]: EquationAction.SelectRight,
};

/** The action of a key that doesn't write anything into an equation. */
export function actionOf(press: Omit<Press, 'triggeringKey' | 'triggeringCode'>): EquationAction | undefined {
  const { normalizedKey, ctrlKey, altKey, metaKey, shiftKey } = press;
  const isCommand = (ctrlKey || metaKey) && !altKey;
  if (isCommand && normalizedKey === KeyName.KeyA) return EquationAction.SelectLine;
  return (shiftKey ? actions[`Shift+${normalizedKey}`] : undefined) ?? actions[normalizedKey];
}

const keypad: Readonly<Record<string, string>> = { [KeyName.NumDivide]: '÷', [KeyName.NumMultiply]: '×' };

/**
 * Dead keys, by their code. On many keyboards "^" and "'" wait for a letter to stand over, and would never reach the
 * equation. Their place depends on the layout; other dead keys at these places mean nothing in an equation.
 */
const deadKeys: Readonly<Record<string, string>> = {
  Backquote: '^',
  BracketLeft: '^',
  'Shift+BracketLeft': '^',
  'Shift+Backslash': '^',
  'Shift+Digit6': '^',
  Equal: "'",
};

/** The character that a key writes into an equation, if any. The letter after a dead key loses its accent. */
export function typedSign(press: Press, isAfterDeadKey = false): string | undefined {
  const { normalizedKey, triggeringKey, triggeringCode: code, ctrlKey, altKey, metaKey, shiftKey } = press;
  if (normalizedKey in keypad) return keypad[normalizedKey];
  if (triggeringKey === 'Dead') return deadKeys[shiftKey ? `Shift+${code}` : code];
  const key = isAfterDeadKey ? triggeringKey.replace(/^.$/, (letter) => letter.normalize('NFD')[0]!) : triggeringKey;
  // Windows reports AltGr, which brackets need on many keyboards, as Control and Alt.
  const isAltGr = ctrlKey && altKey && !/^[a-z\d]$/i.test(key);
  return key.length === 1 && !metaKey && (!ctrlKey || isAltGr) ? key : undefined;
}

const controls = 'button, a[href], select, [role="slider"], [role="menu"], [role="dialog"]';

/**
 * Whether a key press is for the equation. A focused control of the page gets its keys, except for letters and digits.
 */
export function belongsToEquation({ type, target, key }: KeyboardEvent): boolean {
  const isAtControl = type === 'keydown' && target instanceof Element && target.closest(controls) !== null;
  return !isAtControl || (key.length === 1 && key !== ' ') || key === 'Backspace';
}
