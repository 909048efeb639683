import type { Direction } from '#i18n';

const focusable = [
  'button:enabled',
  'a[href]',
  'input:enabled',
  'select:enabled',
  'textarea:enabled',
  '[tabindex]:not([tabindex="-1"])',
].join();

/** Moves the focus some steps on from an element, past the last one to the first again. */
export function moveFocusCyclic(container: Element, from: Element | null, step: number): void {
  const elements = [...container.querySelectorAll<HTMLElement>(focusable)].filter(
    (element) => !element.hidden && element.getAttribute('aria-hidden') !== 'true',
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
