import { FOCUSABLE } from '#design';

/** The elements in a container that Tab reaches, in document order. */
export function focusableWithin(container: ParentNode | null | undefined): HTMLElement[] {
  const found = container?.querySelectorAll<HTMLElement>(FOCUSABLE) ?? [];
  return [...found].filter(
    (element) => element.tabIndex >= 0 && !element.matches(':disabled') && !element.closest('[inert]'),
  );
}

/** Moves the focus by `step`. Wraps around. */
export function cycleFocus(elements: readonly HTMLElement[], step: 1 | -1): void {
  const current = elements.indexOf(document.activeElement as HTMLElement);
  const next = current < 0 && step < 0 ? elements.length - 1 : (current + step + elements.length) % elements.length;
  elements[next]?.focus();
}
