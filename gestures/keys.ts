/** Normalized key names, for hotkey chords and `normalizedKey`. */
export const KeyName = {
  Alt: 'Alt',
  ArrowDown: 'ArrowDown',
  ArrowLeft: 'ArrowLeft',
  ArrowRight: 'ArrowRight',
  ArrowUp: 'ArrowUp',
  Backspace: 'Backspace',
  CapsLock: 'CapsLock',
  ContextMenu: 'ContextMenu',
  Control: 'Control',
  Delete: 'Delete',
  End: 'End',
  Enter: 'Enter',
  Escape: 'Escape',
  F1: 'F1',
  F2: 'F2',
  F3: 'F3',
  F4: 'F4',
  F5: 'F5',
  F6: 'F6',
  F7: 'F7',
  F8: 'F8',
  F9: 'F9',
  F10: 'F10',
  F11: 'F11',
  F12: 'F12',
  Meta: 'Meta',
  PageDown: 'PageDown',
  PageUp: 'PageUp',
  Shift: 'Shift',
  Tab: 'Tab',
  Key0: '0',
  Key1: '1',
  Key2: '2',
  Key3: '3',
  Key4: '4',
  Key5: '5',
  Key6: '6',
  Key7: '7',
  Key8: '8',
  Key9: '9',
  KeyA: 'A',
  KeyB: 'B',
  KeyC: 'C',
  KeyD: 'D',
  KeyE: 'E',
  KeyF: 'F',
  KeyG: 'G',
  KeyH: 'H',
  KeyI: 'I',
  KeyJ: 'J',
  KeyK: 'K',
  KeyL: 'L',
  KeyM: 'M',
  KeyN: 'N',
  KeyO: 'O',
  KeyP: 'P',
  KeyQ: 'Q',
  KeyR: 'R',
  KeyS: 'S',
  KeyT: 'T',
  KeyU: 'U',
  KeyV: 'V',
  KeyW: 'W',
  KeyX: 'X',
  KeyY: 'Y',
  KeyZ: 'Z',
  Space: ' ',
  Section: '§',
  Equal: '=',
  Minus: '-',
  Plus: '+',
  BracketLeft: '[',
  BracketRight: ']',
  Semicolon: ';',
  Quote: "'",
  Comma: ',',
  Period: '.',
  Slash: '/',
  Backtick: '`',
  Backslash: '\\',
  // The names of keypad keys are only returned by `normalizedKey`. No press matches them in a chord.
  NumAdd: 'Add',
  NumSubtract: 'Subtract',
  NumMultiply: 'Multiply',
  NumDivide: 'Divide',
  NumEqual: 'Equal',
  NumClear: 'Clear',
  NumDecimal: 'Decimal',
  NumEnter: 'Enter',
} as const;
export type KeyName = (typeof KeyName)[keyof typeof KeyName];

/** Groups of keys. A chord can contain one in place of a single key. */
export const KeyGroup = {
  AlphabetKeys: 'AlphabetKeys',
  AlphanumericKeys: 'AlphanumericKeys',
  AnyKey: 'AnyKey',
  ArrowKeys: 'ArrowKeys',
  ControlKeys: 'ControlKeys',
  FunctionKeys: 'FunctionKeys',
  MetaKeys: 'MetaKeys',
  ModifierKeys: 'ModifierKeys',
  NumericKeys: 'NumericKeys',
} as const;
export type KeyGroup = keyof typeof KeyGroup;

/** Keys that must be pressed together. */
export type HotkeyChord = readonly (KeyName | KeyGroup)[];

const members: Readonly<Record<KeyGroup, RegExp>> = {
  AlphabetKeys: /^[a-z]$/i,
  AlphanumericKeys: /^[a-z\d]$/i,
  AnyKey: /^/,
  ArrowKeys: /^Arrow/,
  ControlKeys: /^Control/,
  FunctionKeys: /^F[1-9][0-2]?$/,
  MetaKeys: /^Meta/,
  ModifierKeys: /^Shift|Control|Meta|Option|Alt/,
  NumericKeys: /^\d$/,
};

/** Whether a normalized key belongs to a group. */
export function matchesKeyGroup(group: KeyGroup, key: string): boolean {
  return members[group].test(key);
}

/**
 * Returns the same name for a key regardless of Shift and the layout: its position on the keyboard decides, if `code`
 * is given.
 */
export function normalizedKey(key: string, code = ''): string {
  if (key.length !== 1 || /[A-Z\d]/.test(key)) return key;
  const place = /^(?:Key|Digit|Numpad)(.*)$/.exec(code);
  return place ? place[1]! : key.toUpperCase();
}

/** Whether pressing `pressed` completes the chord. `held`: the values of all pressed keys, including this one. */
export function completesChord(chord: HotkeyChord, pressed: string, held: Iterable<string>): boolean {
  const keys = [...held];
  return (
    chord.some((element) => matchesElement(element, pressed)) &&
    chord.every((element) => keys.some((key) => matchesElement(element, key)))
  );
}

function matchesElement(element: KeyName | KeyGroup, key: string): boolean {
  const name = normalizedKey(key);
  return name === element || (element in KeyGroup && matchesKeyGroup(element as KeyGroup, name));
}
