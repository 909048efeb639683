import { FOCUSABLE } from '#design';

/**
 * What the keyboard reaches now in the elements with these ids, each a control or a part of the page: one after the
 * other, and within each in the order of the document. `passedOver` selects what is left out.
 */
export function controlsIn(ids: readonly string[], passedOver?: string): HTMLElement[] {
  const found = ids.flatMap((id) => {
    const part = document.getElementById(id);
    return part ? [part, ...part.querySelectorAll(FOCUSABLE)] : [];
  });
  return found.filter(isControl).filter((control) => !passedOver || !control.matches(passedOver));
}

function isControl(element: Element): element is HTMLElement {
  return isEligible(element) && element.matches(FOCUSABLE) && element.tabIndex >= 0;
}

/** Also an element with opacity 0 is shown. */
export function isShown(element: Element): boolean {
  return element.checkVisibility({ visibilityProperty: true }) && !element.closest('[hidden]');
}

/** An element that can be used now. */
export function isEligible(element: Element | null | undefined): element is HTMLElement {
  if (!(element instanceof HTMLElement || element instanceof SVGElement)) return false;
  return !element.matches(':disabled, [aria-disabled="true"]') && isShown(element);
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
