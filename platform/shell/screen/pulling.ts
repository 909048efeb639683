import type { Point } from '#common';

/**
 * Follows a pressed pointer until it is let go, also over the frames of other pages. `moved` hears how far it is from
 * where it was pressed, in the desktop's pixels.
 */
export function follow(event: PointerEvent, scale: number, moved: (by: Point, done: boolean) => void): void {
  const handle = event.currentTarget as HTMLElement;
  let by = { x: 0, y: 0 };
  const onMove = ({ pointerId, clientX, clientY }: PointerEvent) => {
    if (pointerId !== event.pointerId) return;
    by = { x: (clientX - event.clientX) / scale, y: (clientY - event.clientY) / scale };
    moved(by, false);
  };
  // Where a pointer is cancelled says nothing of where it was.
  const onEnd = ({ pointerId }: PointerEvent) => {
    if (pointerId !== event.pointerId) return;
    handle.removeEventListener('pointermove', onMove);
    handle.removeEventListener('pointerup', onEnd);
    handle.removeEventListener('pointercancel', onEnd);
    moved(by, true);
  };
  handle.setPointerCapture(event.pointerId);
  handle.addEventListener('pointermove', onMove);
  handle.addEventListener('pointerup', onEnd);
  handle.addEventListener('pointercancel', onEnd);
}
