/** What the keyboard may reach, if it is enabled and shown. */
export const FOCUSABLE_SELECTOR = [
  'a[href]',
  'button',
  'input:not([type="hidden"])',
  'select',
  'textarea',
  '[tabindex]:not([tabindex="-1"])',
].join();

/** Also an element with opacity 0 is shown. */
export function isShown(element: Element): boolean {
  return element.checkVisibility({ visibilityProperty: true }) && !element.closest('[hidden]');
}

/** An element that can take the focus now. */
export function isEligible(element: Element | null | undefined): element is HTMLElement {
  if (!(element instanceof HTMLElement || element instanceof SVGElement)) return false;
  return !element.matches(':disabled, [aria-disabled="true"]') && isShown(element);
}

/** The element itself where it can take the focus, else the first one inside that is made for it. */
export function resolveFocusable(element: Element | null): HTMLElement | undefined {
  if (!isEligible(element)) return undefined;
  if (element.matches(FOCUSABLE_SELECTOR) || element.tabIndex >= 0) return element;
  const inner = element.querySelector(FOCUSABLE_SELECTOR);
  return isEligible(inner) ? inner : undefined;
}

/** Leaves the page where it is scrolled to. */
export function focusElement(element: HTMLElement | null | undefined): void {
  element?.focus({ preventScroll: true });
}

/** A field in which keys write. */
export function isTextEntry(target: EventTarget | null): boolean {
  if (!(target instanceof Element)) return false;
  const field = target.closest('input, textarea, [contenteditable]:not([contenteditable="false"])');
  return (
    Boolean(field) && !field!.matches('input:is([type="checkbox"], [type="radio"], [type="button"], [type="submit"])')
  );
}
