import type { Point } from '#common';

export interface Pull {
  /** How far the pointer is from where it was pressed, in the desktop's pixels. */
  moved(by: Point, done: boolean): void;
}

/** Follows a pressed pointer until it is let go, also over the frames of other pages. */
export function follow(event: PointerEvent, scale: number, pull: Pull): void {
  const handle = event.currentTarget as HTMLElement;
  const from = { x: event.clientX, y: event.clientY };
  const distance = (now: PointerEvent) => ({ x: (now.clientX - from.x) / scale, y: (now.clientY - from.y) / scale });
  const onMove = (move: PointerEvent) => pull.moved(distance(move), false);
  const onEnd = (end: PointerEvent) => {
    handle.removeEventListener('pointermove', onMove);
    handle.removeEventListener('pointerup', onEnd);
    handle.removeEventListener('pointercancel', onEnd);
    pull.moved(distance(end), true);
  };
  handle.setPointerCapture(event.pointerId);
  handle.addEventListener('pointermove', onMove);
  handle.addEventListener('pointerup', onEnd);
  handle.addEventListener('pointercancel', onEnd);
}
