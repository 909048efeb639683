/**
 * Removes the focus from an element in the container or, if there is none, from any element. Returns whether it did.
 */
export function blurActiveElementWithin(container?: Element | null): boolean {
  const active = focusedElement();
  if (!active || (container && !container.contains(active))) return false;
  active.blur();
  return true;
}

/** The focused element. Returns undefined if it is only the page's body or root. */
export function focusedElement(): HTMLElement | undefined {
  const { activeElement, body, documentElement } = document;
  const focusable = activeElement instanceof HTMLElement || activeElement instanceof SVGElement;
  if (!focusable || activeElement === body || activeElement === documentElement) return undefined;
  return activeElement as HTMLElement;
}
