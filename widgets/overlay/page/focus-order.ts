import { FOCUSABLE } from '#design';
import type { Direction } from '#i18n';

/** Moves the focus some steps on from an element, past the last one to the first again. */
export function moveFocusCyclic(container: Element, from: Element | null, step: number): void {
  const elements = [...container.querySelectorAll<HTMLElement>(FOCUSABLE)].filter(
    (element) =>
      element.tabIndex >= 0 &&
      !element.matches(':disabled') &&
      !element.hidden &&
      element.getAttribute('aria-hidden') !== 'true',
  );
  const index = elements.indexOf(from as HTMLElement);
  const next = index >= 0 ? (index + step) % elements.length : step > 0 ? 0 : -1;
  elements.at(next)?.focus();
}

/** Which way an arrow key moves the focus; 0 for every other key. */
export function focusStepForKey(key: string, direction: Direction): number {
  const onwards = direction === 'rtl' ? 'ArrowLeft' : 'ArrowRight';
  if (key === 'ArrowDown' || key === onwards) return 1;
  return key.startsWith('Arrow') ? -1 : 0;
}
