/**
 * Reports whether a finger, pen or mouse button is down anywhere on the page. Returns a function that stops watching.
 */
export function watchPointers(page: EventTarget, changed: (isAtWork: boolean) => void): () => void {
  const hands = new Set<number>();
  const press = (event: Event) => {
    hands.add((event as PointerEvent).pointerId);
    changed(true);
  };
  const lift = (event: Event) => {
    if (hands.delete((event as PointerEvent).pointerId)) changed(hands.size > 0);
  };
  // In the capture phase, because handlers may stop the event.
  const options = { capture: true };
  page.addEventListener('pointerdown', press, options);
  for (const type of ['pointerup', 'pointercancel']) page.addEventListener(type, lift, options);
  return () => {
    page.removeEventListener('pointerdown', press, options);
    for (const type of ['pointerup', 'pointercancel']) page.removeEventListener(type, lift, options);
  };
}
