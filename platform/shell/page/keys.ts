import type { DeclaredKey, KeyInput } from '#platform/shell';
import type { Accelerator } from '#platform/shell/wire';

/** Prevents declared keys from reaching the page, and reports each. */
export function swallowKeys(declared: () => readonly DeclaredKey[], tell: (input: KeyInput) => void): void {
  const onKey = (event: KeyboardEvent) => {
    // Simulated keys, such as an injected Tab, are for the page.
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

/**
 * Whether an event matches an accelerator. With Alt, some keyboards produce another character than the one on the key,
 * so the key's code is compared too.
 */
export function isPressed({ key, alt, control, meta, shift }: Accelerator, event: KeyboardEvent): boolean {
  const held = alt === event.altKey && control === event.ctrlKey && meta === event.metaKey && shift === event.shiftKey;
  return held && (event.key.toLowerCase() === key || (alt && event.code.toLowerCase() === `key${key}`));
}
