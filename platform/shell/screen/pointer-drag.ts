import type { Point } from '#common';

const followed = ['pointermove', 'pointerup', 'pointercancel'] as const;

/**
 * Tracks a pressed pointer until it is released, even over the frames of other pages. `moved` gets its distance from
 * the start, in the desktop's pixels.
 */
export function trackDrag(event: PointerEvent, scale: number, moved: (by: Point, done: boolean) => void): void {
  const handle = event.currentTarget as HTMLElement;
  const screen = document.documentElement;
  let by = { x: 0, y: 0 };
  const onPointer = ({ type, pointerId, buttons, clientX, clientY }: PointerEvent) => {
    if (pointerId !== event.pointerId) return;
    // The button was released where no page could see it.
    const isOver = type === 'pointermove' && buttons === 0;
    // The position of a "pointercancel" event is meaningless, and so is that of a move after the end. So use the last one.
    if (type !== 'pointercancel' && !isOver) {
      by = { x: (clientX - event.clientX) / scale, y: (clientY - event.clientY) / scale };
    }
    const done = type !== 'pointermove' || isOver;
    if (done) {
      for (const name of followed) window.removeEventListener(name, onPointer, true);
      screen.classList.remove('dragging');
    }
    moved(by, done);
  };
  handle.setPointerCapture(event.pointerId);
  // The browser captures the mouse only at its next move here. Until then a quick one would go to the page below it.
  screen.classList.add('dragging');
  // Not on the handle: its window may close meanwhile.
  for (const name of followed) window.addEventListener(name, onPointer, true);
}
