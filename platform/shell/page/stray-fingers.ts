import type { Point } from '#common';

/**
 * Hides presses from the page that belong to something in front of it or beside it. While one finger is on a page, the
 * browser sends it all other fingers too, wherever they press, and they would press buttons that nobody sees.
 */
export function hideStrayFingers(isStray: (at: Point) => boolean): void {
  const pointers = new Set<number>();
  const touches = new Set<number>();
  const early = { capture: true, passive: true };
  for (const type of ['pointerdown', 'pointermove', 'pointerup', 'pointercancel'] as const) {
    const onPointer = (event: PointerEvent) => {
      const { pointerId, pointerType, isPrimary, clientX: x, clientY: y } = event;
      const isFurther = type === 'pointerdown' && pointerType === 'touch' && !isPrimary;
      if (isFurther && isStray({ x, y })) pointers.add(pointerId);
      if (!pointers.has(pointerId)) return;
      event.stopImmediatePropagation();
      if (type === 'pointerup' || type === 'pointercancel') pointers.delete(pointerId);
    };
    window.addEventListener(type, onPointer, early);
  }
  // The browser reports each finger a second time, with another id.
  for (const type of ['touchstart', 'touchmove', 'touchend', 'touchcancel'] as const) {
    const onTouch = (event: TouchEvent) => {
      const changed = [...event.changedTouches];
      if (type === 'touchstart' && event.touches.length > 1) {
        for (const { identifier, clientX: x, clientY: y } of changed) if (isStray({ x, y })) touches.add(identifier);
      }
      if (changed.every(({ identifier }) => touches.has(identifier))) event.stopImmediatePropagation();
      if (type === 'touchend' || type === 'touchcancel') {
        for (const { identifier } of changed) touches.delete(identifier);
      }
    };
    window.addEventListener(type, onTouch, early);
  }
}
