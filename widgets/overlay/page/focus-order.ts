import { FOCUSABLE } from '#design';
import type { Direction } from '#i18n';

/** Moves the focus by a number of elements from the given one. Wraps around. */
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

/** The direction in which an arrow key moves the focus, as 1 or -1; 0 for other keys. */
export function focusStepForKey(key: string, direction: Direction): number {
  const onwards = direction === 'rtl' ? 'ArrowLeft' : 'ArrowRight';
  if (key === 'ArrowDown' || key === onwards) return 1;
  return key.startsWith('Arrow') ? -1 : 0;
}
