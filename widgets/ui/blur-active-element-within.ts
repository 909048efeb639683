/** Takes the focus from an element inside the container, or from any when there is none. Answers whether it did. */
export function blurActiveElementWithin(container?: Element | null): boolean {
  const active = focusedElement();
  if (!active || (container && !container.contains(active))) return false;
  active.blur();
  return true;
}

/** The element that has the focus; the page's body and root stand for none. */
export function focusedElement(): HTMLElement | undefined {
  const { activeElement, body, documentElement } = document;
  const focusable = activeElement instanceof HTMLElement || activeElement instanceof SVGElement;
  if (!focusable || activeElement === body || activeElement === documentElement) return undefined;
  return activeElement as HTMLElement;
}
