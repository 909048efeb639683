import type { Remover } from '#common';
import { centerOf } from '#common';
import type { Direction } from '#platform/panel/plugins';
import { consume, controlsIn, focusElement, isTextEntry } from '#webcommon';

const directions: Readonly<Record<string, Direction>> = {
  ArrowRight: 'RIGHT',
  ArrowLeft: 'LEFT',
  ArrowUp: 'TOP',
  ArrowDown: 'BOTTOM',
};

/** Controls that use all arrow keys themselves. */
const OWN_ARROWS = '[role="listbox"], select, textarea';
/** Controls that use only the left and right arrows. So do single-line text fields. */
const OWN_SIDEWAYS = '[role="slider"], [role="radiogroup"], input:is([type="range"], [type="radio"])';

/**
 * Arrow keys move the focus, because the panel's remote control has no Tab key. They lead to the nearest control in
 * that direction or, if there is none, to the next window.
 */
export function installArrowKeys(partIds: readonly string[], leave: (direction: Direction) => void): Remover {
  const stop = new AbortController();
  const press = (event: KeyboardEvent) => {
    const direction = directions[event.key];
    const { activeElement: focused } = document;
    if (!direction || event.defaultPrevented || focused?.closest(OWN_ARROWS)) return;
    const isSideways = direction === 'RIGHT' || direction === 'LEFT';
    if (isSideways && (isTextEntry(focused) || focused?.matches(OWN_SIDEWAYS))) return;
    consume(event);
    const menu = document.querySelector('.panel-menu');
    const controls = controlsIn(menu ? [menu.id] : partIds);
    const target = controls.includes(focused as HTMLElement) ? nearest(focused!, controls, direction) : controls[0];
    if (target) focusElement(target);
    else if (!menu) leave(direction);
  };
  document.addEventListener('keydown', press, stop);
  return () => stop.abort();
}

/** Controls whose centres differ by less than this are in the same row (pixels). */
const ROW_HEIGHT = 24;

/** Returns the nearest control in the same row or, upwards and downwards, the nearest one in the next row. */
function nearest(from: Element, controls: readonly HTMLElement[], direction: Direction): HTMLElement | undefined {
  const start = centerOf(from.getBoundingClientRect());
  const isSideways = direction === 'RIGHT' || direction === 'LEFT';
  const sign = direction === 'RIGHT' || direction === 'BOTTOM' ? 1 : -1;
  const places = controls.map((control) => {
    const { x, y } = centerOf(control.getBoundingClientRect());
    return { control, right: x - start.x, down: y - start.y };
  });
  if (isSideways) {
    const row = places.filter(({ right, down }) => sign * right > 4 && Math.abs(down) < ROW_HEIGHT);
    return row.sort((one, other) => Math.abs(one.right) - Math.abs(other.right))[0]?.control;
  }
  const ahead = places.filter(({ down }) => sign * down > 4);
  const nextRow = Math.min(...ahead.map(({ down }) => Math.abs(down)));
  const row = ahead.filter(({ down }) => Math.abs(down) < nextRow + ROW_HEIGHT);
  return row.sort((one, other) => Math.abs(one.right) - Math.abs(other.right))[0]?.control;
}
