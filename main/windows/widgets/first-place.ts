import { centerIn, liesWithin, type Point, type Size } from '#common';
import { type ShellWindow, shell } from '#platform/shell';
import { besideOthers, CASCADE_OFFSET } from '../placement/index.ts';

/**
 * Returns the place of a new widget window: beside the last one of its type, or else in the middle of the menu's
 * display, but never exactly over another window. It takes precedence over the place in the widget's record, which the
 * hub computes for any application (`hub/desktop/placement.ts`).
 */
export function firstPlace(size: Size, lastOfType: ShellWindow | undefined, menuWindow: ShellWindow): Point {
  const { displays } = shell();
  const beside = (lastOfType ?? menuWindow).bounds();
  const { workArea } = displays.matching(beside);
  const next = { ...size, x: beside.x + CASCADE_OFFSET, y: beside.y + CASCADE_OFFSET };
  const { x, y } = lastOfType && liesWithin(next, workArea) ? next : centerIn(workArea, size);
  return besideOthers({ x, y }, size, workArea);
}
