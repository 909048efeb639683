import { focusElement } from './focusable.ts';

/**
 * Returns the element before or after the focused one, wrapping around. If the focus is elsewhere, returns the first
 * element.
 */
export function neighbourInOrder(
  order: readonly HTMLElement[],
  backwards: boolean,
  focused: Element | null = document.activeElement,
): HTMLElement | undefined {
  const position = order.findIndex((element) => element === focused || element.contains(focused));
  if (position < 0) return order[0];
  return order.at((position + (backwards ? -1 : 1)) % order.length);
}

export function focusNeighbour(order: readonly HTMLElement[], backwards: boolean): HTMLElement | undefined {
  const target = neighbourInOrder(order, backwards);
  focusElement(target);
  return target;
}

/** The direction in which a key moves the focus; undefined for other keys. */
export function directionOf({ key, shiftKey }: KeyboardEvent): 'backwards' | 'forwards' | undefined {
  if (key === 'Tab') return shiftKey ? 'backwards' : 'forwards';
  if (key === 'ArrowUp' || key === 'ArrowLeft') return 'backwards';
  if (key === 'ArrowDown' || key === 'ArrowRight') return 'forwards';
  return undefined;
}
