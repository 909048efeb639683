import { useEffect } from 'react';
import { blurActiveElementWithin, focusedElement } from './blur-active-element-within.ts';
import { cycleFocus, focusableWithin } from './focusable.ts';

/**
 * A remote control's key events have the window as their target, so no element gets them. This intercepts them and
 * sends each again to the focused element.
 */
export function resendWindowKeys(whenNobodyTakesIt?: (event: KeyboardEvent) => void): () => void {
  const resend = (event: KeyboardEvent) => {
    if (event.target instanceof Node) return;
    event.preventDefault();
    event.stopImmediatePropagation();
    const target = document.activeElement ?? document.body;
    const { key, code, shiftKey, ctrlKey, altKey, metaKey } = event;
    const flags = { shiftKey, ctrlKey, altKey, metaKey, bubbles: true, cancelable: true };
    queueMicrotask(() => {
      const again = new KeyboardEvent('keydown', { key, code, ...flags });
      if (target.dispatchEvent(again)) whenNobodyTakesIt?.(again);
    });
  };
  window.addEventListener('keydown', resend, { capture: true });
  return () => window.removeEventListener('keydown', resend, { capture: true });
}

/**
 * Lets a remote control operate a page with buttons. The browser ignores keys that a script sends, so this handles
 * them.
 */
export function useRemoteControlKeys(): void {
  useEffect(() => resendWindowKeys(act), []);
}

function act({ key, shiftKey }: KeyboardEvent): void {
  switch (key) {
    case 'Enter':
    case ' ':
      focusedElement()?.click();
      break;
    case 'Tab':
      moveFocus(shiftKey ? -1 : 1);
      break;
    case 'ArrowRight':
    case 'ArrowDown':
      moveFocus(1);
      break;
    case 'ArrowLeft':
    case 'ArrowUp':
      moveFocus(-1);
      break;
    case 'Backspace':
      sendEscape();
      break;
  }
}

function moveFocus(step: 1 | -1): void {
  const shown = focusableWithin(document).filter(
    (element) => element.checkVisibility?.({ visibilityProperty: true }) ?? true,
  );
  if (shown.length > 0) cycleFocus(shown, step);
  else blurActiveElementWithin();
}

/** The remote control's back key works like Escape. */
function sendEscape(): void {
  const target = document.activeElement ?? document.body;
  target.dispatchEvent(
    new KeyboardEvent('keydown', { key: 'Escape', code: 'Escape', bubbles: true, cancelable: true }),
  );
}
