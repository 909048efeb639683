import type { DeclaredKey, KeyInput } from '#platform/shell';
import type { Accelerator } from '#platform/shell/wire';

/** Swallows the declared keys before the page sees them, and tells of each. */
export function swallowKeys(declared: () => readonly DeclaredKey[], tell: (input: KeyInput) => void): void {
  const onKey = (event: KeyboardEvent) => {
    // A key that a script made up, such as an injected Tab, is for the page.
    if (!event.isTrusted || !declared().some((key) => matches(key, event))) return;
    event.preventDefault();
    event.stopImmediatePropagation();
    tell({
      type: event.type === 'keydown' ? 'keyDown' : 'keyUp',
      key: event.key,
      code: event.code,
      alt: event.altKey,
      control: event.ctrlKey,
      meta: event.metaKey,
      shift: event.shiftKey,
      repeat: event.repeat,
    });
  };
  window.addEventListener('keydown', onKey, true);
  window.addEventListener('keyup', onKey, true);
}

function matches({ key, modifiers = {} }: DeclaredKey, event: KeyboardEvent): boolean {
  const { alt = event.altKey, control = event.ctrlKey, meta = event.metaKey, shift = event.shiftKey } = modifiers;
  const held = alt === event.altKey && control === event.ctrlKey && meta === event.metaKey && shift === event.shiftKey;
  return held && key.toLowerCase() === event.key.toLowerCase();
}

/** With Alt held some keyboards write another letter than the one on the key. */
export function isPressed({ key, alt, control, meta, shift }: Accelerator, event: KeyboardEvent): boolean {
  const held = alt === event.altKey && control === event.ctrlKey && meta === event.metaKey && shift === event.shiftKey;
  return held && (event.key.toLowerCase() === key || (alt && event.code.toLowerCase() === `key${key}`));
}
