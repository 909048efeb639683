import type { Point } from '#common';

const followed = ['pointermove', 'pointerup', 'pointercancel'] as const;

/**
 * Tracks a pressed pointer until it is released, even over the frames of other pages. `moved` gets its distance from
 * the start, in the desktop's pixels.
 */
export function trackDrag(event: PointerEvent, scale: number, moved: (by: Point, done: boolean) => void): void {
  const handle = event.currentTarget as HTMLElement;
  let by = { x: 0, y: 0 };
  const onPointer = ({ type, pointerId, buttons, clientX, clientY }: PointerEvent) => {
    if (pointerId !== event.pointerId) return;
    // A busy browser may give the end of a quick drag to the page below the pointer.
    const isMissed = type === 'pointermove' && buttons === 0;
    // The position of a "pointercancel" event is meaningless, and so is that of a later move. So use the last one.
    if (type !== 'pointercancel' && !isMissed) {
      by = { x: (clientX - event.clientX) / scale, y: (clientY - event.clientY) / scale };
    }
    const done = type !== 'pointermove' || isMissed;
    if (done) for (const name of followed) handle.removeEventListener(name, onPointer);
    moved(by, done);
  };
  handle.setPointerCapture(event.pointerId);
  for (const name of followed) handle.addEventListener(name, onPointer);
}
