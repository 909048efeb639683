import type { Point, Rect } from '#common';
import { centerIn } from '../windows/index.ts';

/** Of the window, its frame included. */
export const APP_WINDOW_SIZE = { width: 500, height: 510 };

/** So far a window stands to the right of and below the one before it. */
const CASCADE_STEP = 30;

/** A window that another one has opened: a step further, or in the middle when it would leave the work area. */
export function placeBeside(opener: Rect, workArea: Rect): Rect {
  const { width, height } = opener;
  const [x, y] = [opener.x + CASCADE_STEP, opener.y + CASCADE_STEP];
  const fits =
    x >= workArea.x &&
    y >= workArea.y &&
    x + width <= workArea.x + workArea.width &&
    y + height <= workArea.y + workArea.height;
  return fits ? { x, y, width, height } : { width, height, ...middleOf(workArea, opener) };
}

/** All windows on another display: from its middle on, one step apart. */
export function cascadeFromMiddle(workArea: Rect, count: number): Rect[] {
  const first = centerIn(workArea, APP_WINDOW_SIZE);
  return Array.from({ length: count }, (_, index) => ({
    ...first,
    x: first.x + index * CASCADE_STEP,
    y: first.y + index * CASCADE_STEP,
  }));
}

/** The title bar stays in reach, also of a window that is larger than the work area. */
function middleOf(workArea: Rect, { width, height }: Rect): Point {
  return {
    x: workArea.x + Math.max(Math.round((workArea.width - width) / 2), 0),
    y: workArea.y + Math.max(Math.round((workArea.height - height) / 2), 0),
  };
}
