import type { Remover } from '#common';
import { consume, isShown } from '#webcommon';

/** How soon after the first click, and how near to it, the second one of a double click comes. */
const SOON = 500;
const NEAR = 20;

/**
 * A double click on what goes away with its first click would also press what lay below: the presets lie over the arrows
 * and the play button. So nobody hears of the second click.
 */
export function dropStrayClicks(): Remover {
  let last: { pressed: Element; event: PointerEvent } | undefined;
  let isStray = false;

  function hear(event: UIEvent): void {
    if (event.type === 'pointerdown') press(event as PointerEvent);
    // The keyboard clicks without a pointer.
    if (isStray && (event.type !== 'click' || event.detail > 0)) consume(event);
  }

  function press(event: PointerEvent): void {
    const target = event.target as Element;
    isStray = last !== undefined && !isShown(last.pressed) && isDoubleClick(last.event, event);
    last = { pressed: target.closest('button') ?? target, event };
  }

  const stop = new AbortController();
  for (const type of ['pointerdown', 'mousedown', 'touchstart', 'click'] as const) {
    document.addEventListener(type, hear, { capture: true, passive: false, signal: stop.signal });
  }
  return () => stop.abort();
}

function isDoubleClick(first: PointerEvent, second: PointerEvent): boolean {
  const distance = Math.hypot(second.clientX - first.clientX, second.clientY - first.clientY);
  return second.timeStamp - first.timeStamp < SOON && distance < NEAR;
}
