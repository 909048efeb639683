import type { Remover } from '#common';
import { focusElement } from './focusable.ts';

const SENTINEL_ID = 'deskhost-focus-sentinel';
const POLL = 200;
const MAX_POLLS = 15;

/**
 * Moves the focus into the app's frame once it has controls. Otherwise it would stay in the page around it, and the
 * first key would be lost. The focused element isn't a control, so the first arrow key leads to the first control.
 */
export function ensureFocusSentinel(hasControls: () => boolean): Remover {
  let polls = 0;
  const timer = setInterval(() => {
    polls += 1;
    const isUsed = hasRealFocus();
    const isReady = hasControls();
    if (isReady && !isUsed) {
      window.focus();
      focusElement(sentinel());
    }
    if (isReady || isUsed || polls === MAX_POLLS) clearInterval(timer);
  }, POLL);
  return () => {
    clearInterval(timer);
    document.getElementById(SENTINEL_ID)?.remove();
  };
}

/** Whether a control has the focus, and not just the page or the element at its start. */
export function hasRealFocus(): boolean {
  const focused = document.activeElement;
  return Boolean(focused) && !focused!.matches('html, body, [data-page-start]');
}

function sentinel(): HTMLElement {
  const known = document.getElementById(SENTINEL_ID);
  if (known) return known;
  const element = document.createElement('div');
  element.id = SENTINEL_ID;
  element.tabIndex = -1;
  element.dataset.pageStart = '';
  element.ariaHidden = 'true';
  element.style.cssText =
    'position: fixed; top: 0; left: 0; width: 1px; height: 1px; opacity: 0; outline: none; pointer-events: none';
  document.body.prepend(element);
  return element;
}
