import { KeyModifiers } from '#platform/engine';

/**
 * The name of a key, a letter in lower case. Shortcuts go by the letters of the Latin alphabet, and on a keyboard without
 * them by the place of the key.
 */
export function shortcutKey({ key, code }: Pick<KeyboardEvent, 'key' | 'code'>): string {
  if (key.length !== 1) return key;
  const place = key > '\u007f' ? /^Key([A-Z])$/.exec(code)?.[1] : undefined;
  return (place ?? key).toLowerCase();
}

/** Whether a key writes something: with Option or AltGr too, which many keyboards need for "@" or "€". */
export function isTyping(event: KeyboardEvent): boolean {
  const isCharacter = [...event.key].length === 1 || event.key === 'Dead';
  return isCharacter && (event.getModifierState('AltGraph') || !(event.ctrlKey || event.metaKey));
}

/** Which way a key goes in the history of the text, if it does. */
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
