import type { Remover } from '#common';
import { consume, isShown } from './keyboard/index.ts';

/** How soon after the first click, and how near to it, the second one of a double click comes. */
const SOON = 500;
const NEAR = 20;

interface Press {
  pressed: Element;
  /** A button that does something else after a press, as Play and Pause, has another id. */
  id: string;
  /** Whether what belongs to the button was open. */
  expanded: string | null;
  event: PointerEvent;
}

/** A press with what follows from it, whichever of them a control listens to. */
const heardTypes = ['pointerdown', 'mousedown', 'touchstart', 'pointerup', 'click'] as const;

/**
 * The first click of a double click may close what it was made on, or open something over it. The second one would then
 * press what it never was meant for: the wheel below the lists, or the answer to a question. Or it would close what a
 * button has just opened, or pause what it has started. So nobody hears of it.
 */
export function dropStrayClicks(): Remover {
  let last: Press | undefined;
  let isStray = false;

  function hear(event: UIEvent): void {
    if (event.type === 'pointerdown') press(event as PointerEvent);
    // The keyboard clicks without a pointer.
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
  // A finger that scrolls has clicked nothing, and the next flick begins where it did.
  document.addEventListener('pointercancel', () => (last = undefined), early);
  return () => stop.abort();
}

function isDoubleClick(first: PointerEvent, second: PointerEvent): boolean {
  const distance = Math.hypot(second.clientX - first.clientX, second.clientY - first.clientY);
  return second.timeStamp - first.timeStamp < SOON && distance < NEAR;
}

/** Whether what was pressed stands there as it did. Drawings and fields may change under the pointer, buttons don't. */
function isUnchanged({ pressed, id, expanded, event }: Press): boolean {
  if (!isShown(pressed)) return false;
  if (!pressed.matches('button')) return true;
  const isOnTop = pressed.contains(document.elementFromPoint(event.clientX, event.clientY));
  return isOnTop && pressed.id === id && pressed.ariaExpanded === expanded;
}
