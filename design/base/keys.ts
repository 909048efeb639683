import type { KeyboardEvent } from 'react';

/** Escape and its equivalents on remote controls. */
export const ESCAPE_KEYS: readonly string[] = ['Escape', 'Esc', 'Back', 'BrowserBack', 'GoBack'];

/**
 * Whether a key belongs to an input method, such as the Enter that confirms a Japanese word. Some browsers end the
 * composition before the event, and then only the old key code shows it.
 */
export function isComposing(event: KeyboardEvent | globalThis.KeyboardEvent): boolean {
  const { isComposing, keyCode } = 'nativeEvent' in event ? event.nativeEvent : event;
  return isComposing || keyCode === 229;
}

/** Hides a key press and its release from the rest of the page. */
export function keepKeyPress(event: globalThis.KeyboardEvent): void {
  event.preventDefault();
  event.stopPropagation();
  const over = new AbortController();
  const options = { capture: true, signal: over.signal };
  const comesUp = (up: globalThis.KeyboardEvent) => {
    if (up.key !== event.key) return;
    up.stopPropagation();
    over.abort();
  };
  // The release may happen in another window. Then stop at the next key press.
  const nextKey = (down: globalThis.KeyboardEvent) => {
    if (!down.repeat) over.abort();
  };
  document.addEventListener('keyup', comesUp, options);
  document.addEventListener('keydown', nextKey, options);
}

/** Calls a handler on Enter, for elements that aren't native buttons. They don't react to Space. */
export function onEnterKeyPress<Event extends KeyboardEvent>(event: Event, act: (event: Event) => void): void {
  if (event.key !== 'Enter' || isComposing(event)) return;
  event.preventDefault();
  act(event);
}
