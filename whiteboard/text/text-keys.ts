import { KeyModifiers } from '#platform/engine';

/**
 * The name of a key, with letters in lower case. Shortcuts use Latin letters. On a keyboard without them, the position
 * of the key counts.
 */
export function shortcutKey({ key, code }: Pick<KeyboardEvent, 'key' | 'code'>): string {
  if (key.length !== 1) return key;
  const place = key > '\u007f' ? /^Key([A-Z])$/.exec(code)?.[1] : undefined;
  return (place ?? key).toLowerCase();
}

/**
 * Whether a key writes something. With Option or AltGr it does too, because many keyboards need them for "@" or "€".
 */
export function isTyping(event: KeyboardEvent): boolean {
  const isCharacter = [...event.key].length === 1 || event.key === 'Dead';
  return isCharacter && (event.getModifierState('AltGraph') || !(event.ctrlKey || event.metaKey));
}

/** Whether a key press means undo or redo. */
export function historyKeyOf(event: KeyboardEvent): 'undo' | 'redo' | undefined {
  const { ctrlKey, metaKey, shiftKey } = event;
  if (!(ctrlKey || metaKey) || isTyping(event)) return undefined;
  const key = shortcutKey(event);
  if (key === 'z') return shiftKey ? 'redo' : 'undo';
  return key === 'y' && ctrlKey ? 'redo' : undefined;
}

export function modifiersOf({ altKey, ctrlKey, metaKey, shiftKey }: KeyboardEvent): KeyModifiers {
  return (
    (altKey ? KeyModifiers.Alternate : 0) |
    (ctrlKey ? KeyModifiers.Control : 0) |
    (metaKey ? KeyModifiers.Command : 0) |
    (shiftKey ? KeyModifiers.Shift : 0)
  );
}
