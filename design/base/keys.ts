import type { KeyboardEvent } from 'react';

/**
 * Whether a key belongs to the writing system, as the Enter does that confirms a Japanese word. Some browsers end the
 * word first; then only the old key code tells.
 */
export function isComposing(event: KeyboardEvent | globalThis.KeyboardEvent): boolean {
  const { isComposing, keyCode } = 'nativeEvent' in event ? event.nativeEvent : event;
  return isComposing || keyCode === 229;
}

/** Nothing else on the page hears this key, neither going down nor coming up. */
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
  // The key may come up in another window.
  const nextKey = (down: globalThis.KeyboardEvent) => {
    if (!down.repeat) over.abort();
  };
  document.addEventListener('keyup', comesUp, options);
  document.addEventListener('keydown', nextKey, options);
}

/** Elements that are no native buttons act on Enter only. */
export function onEnterKeyPress<Event extends KeyboardEvent>(event: Event, act: (event: Event) => void): void {
  if (event.key !== 'Enter' || isComposing(event)) return;
  event.preventDefault();
  act(event);
}
