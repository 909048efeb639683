import { useEffect } from 'react';
import { blurActiveElementWithin, focusedElement } from './blur-active-element-within.ts';
import { cycleFocus, focusableWithin } from './focusable.ts';

/**
 * A remote control's keys reach the page with the window as their target, where no element hears them. This takes them
 * before anybody else does and sends each again, to the element that has the focus.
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

/** Lets a remote control work a page of buttons: the browser does nothing by itself for a key that a script sends. */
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

/** Its own back key means the same. */
function sendEscape(): void {
  const target = document.activeElement ?? document.body;
  target.dispatchEvent(
    new KeyboardEvent('keydown', { key: 'Escape', code: 'Escape', bubbles: true, cancelable: true }),
  );
}
