import type { Remover } from '#common';
import { consume, isShown } from './keyboard/index.ts';

/** Maximum time and distance in pixels between the clicks of a double click. */
const SOON = 500;
const NEAR = 20;

interface Press {
  pressed: Element;
  /** A button that changes its function after a press, such as Play and Pause, also changes its id. */
  id: string;
  /** The button's `aria-expanded` at the time of the press. */
  expanded: string | null;
  event: PointerEvent;
}

/** All events of a press, because controls listen to different ones. */
const heardTypes = ['pointerdown', 'mousedown', 'touchstart', 'pointerup', 'click'] as const;

/**
 * Drops the second click of a double click if the first one has changed what is below the pointer. Otherwise it could
 * spin the wheel behind a closed menu, answer a question that has just opened, or pause what the first click has
 * started.
 */
export function dropStrayClicks(): Remover {
  let last: Press | undefined;
  let isStray = false;

  function hear(event: UIEvent): void {
    if (event.type === 'pointerdown') press(event as PointerEvent);
    // Clicks by keyboard have no pointer and are always kept.
    if (isStray && (event.type !== 'click' || event.detail > 0)) consume(event);
  }

  function press(event: PointerEvent): void {
    const target = event.target as Element;
    const pressed = target.closest('button') ?? target;
    isStray = last !== undefined && isDoubleClick(last.event, event) && !isUnchanged(last);
    last = { pressed, id: pressed.id, expanded: pressed.ariaExpanded, event };
  }

  const stop = new AbortController();
  const early = { capture: true, signal: stop.signal };
  for (const type of heardTypes) document.addEventListener(type, hear, { ...early, passive: false });
  // After scrolling, the next touch often begins at the same point. It isn't a double click.
  document.addEventListener('pointercancel', () => (last = undefined), early);
  return () => stop.abort();
}

function isDoubleClick(first: PointerEvent, second: PointerEvent): boolean {
  const distance = Math.hypot(second.clientX - first.clientX, second.clientY - first.clientY);
  return second.timeStamp - first.timeStamp < SOON && distance < NEAR;
}

/**
 * Whether a pressed element is still the same. Buttons must be on top, with the same id and state. Other elements, such
 * as drawings and text fields, may change.
 */
function isUnchanged({ pressed, id, expanded, event }: Press): boolean {
  if (!isShown(pressed)) return false;
  if (!pressed.matches('button')) return true;
  const isOnTop = pressed.contains(document.elementFromPoint(event.clientX, event.clientY));
  return isOnTop && pressed.id === id && pressed.ariaExpanded === expanded;
}
