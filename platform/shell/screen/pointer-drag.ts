import type { Point } from '#common';

const followed = ['pointermove', 'pointerup', 'pointercancel'] as const;

/**
 * Tracks a pressed pointer until it is released, even over the frames of other pages. `moved` gets its distance from
 * the start, in the desktop's pixels.
 */
export function trackDrag(event: PointerEvent, scale: number, moved: (by: Point, done: boolean) => void): void {
  const handle = event.currentTarget as HTMLElement;
  let by = { x: 0, y: 0 };
  const onPointer = ({ type, pointerId, clientX, clientY }: PointerEvent) => {
    if (pointerId !== event.pointerId) return;
    // The position of a "pointercancel" event is meaningless, so use the last one.
    if (type !== 'pointercancel') by = { x: (clientX - event.clientX) / scale, y: (clientY - event.clientY) / scale };
    const done = type !== 'pointermove';
    if (done) for (const name of followed) handle.removeEventListener(name, onPointer);
    moved(by, done);
  };
  handle.setPointerCapture(event.pointerId);
  for (const name of followed) handle.addEventListener(name, onPointer);
}
