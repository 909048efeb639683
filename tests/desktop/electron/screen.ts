/*
 * Models the desktop's displays as one list that can change while the program runs. `screen` and
 * `display` read it; `plugIn` and `unplug` replace it before they emit, so listeners already see
 * the new state.
 */
import { EventEmitter } from 'node:events';
import type { Display, Point, Rectangle } from 'electron';
import { readiness } from './ready.ts';

export type PlacedDisplay = Pick<Display, 'id' | 'label' | 'bounds' | 'workArea' | 'size' | 'scaleFactor'>;

const taskbar = 48;

export function createDisplay(id: number, bounds: Rectangle, scaleFactor = 1): PlacedDisplay {
  const { width, height } = bounds;
  // The taskbar is taken off the bottom: a height of 900 leaves 852.
  const workArea = { ...bounds, height: height - taskbar };
  return { id, label: `Display ${id}`, bounds, workArea, size: { width, height }, scaleFactor };
}

let displays = [createDisplay(1, { x: 0, y: 0, width: 1600, height: 900 })];

/** The one that a window shares most with, else the first. */
export function display(bounds?: Rectangle): PlacedDisplay {
  if (!bounds) return displays[0]!;
  // Only a larger share wins, so on a tie, or when nothing is shared, the earlier display stays.
  return displays.reduce((best, each) => (shared(each.bounds, bounds) > shared(best.bounds, bounds) ? each : best));
}

function shared(one: Rectangle, other: Rectangle): number {
  const width = Math.min(one.x + one.width, other.x + other.width) - Math.max(one.x, other.x);
  const height = Math.min(one.y + one.height, other.y + other.height) - Math.max(one.y, other.y);
  // Clamped before multiplying, since two negative gaps would give a positive area.
  return Math.max(0, width) * Math.max(0, height);
}

class Screen extends EventEmitter {
  getAllDisplays = () => {
    readiness.require('screen');
    return displays;
  };
  getPrimaryDisplay = () => displays[0]!;
  getDisplayMatching = (rect: Rectangle) => display(rect);
  /**
   * The point gets a size of 1 by 1, because an empty rectangle would share no area with any
   * display.
   */
  getDisplayNearestPoint = ({ x, y }: Point) => display({ x, y, width: 1, height: 1 });
  getCursorScreenPoint = (): Point => ({ x: 5, y: 5 });
}

export const screen = new Screen();

export function plugIn(added: PlacedDisplay): void {
  displays = [...displays, added];
  screen.emit('display-added', {}, added);
}

export function unplug(id: number): void {
  const removed = displays.find((each) => each.id === id);
  displays = displays.filter((each) => each.id !== id);
  screen.emit('display-removed', {}, removed);
}
