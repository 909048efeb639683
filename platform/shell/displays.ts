import type { Point, Rect, Source } from '#common';

export interface Display {
  id: number;
  label: string;
  bounds: Rect;
  /** What the taskbar, the menu bar and the dock leave free. */
  workArea: Rect;
  scaleFactor: number;
}

export type DisplayMetric = 'bounds' | 'workArea' | 'scaleFactor';

export type DisplaysEvents = {
  added: [display: Display];
  removed: [display: Display];
  'metrics-changed': [display: Display, changed: readonly DisplayMetric[]];
};

export interface Displays extends Source<DisplaysEvents> {
  all(): readonly Display[];
  primary(): Display;
  /** The display that shares most with a rectangle, else the nearest. */
  matching(rect: Rect): Display;
  nearest(point: Point): Display;
  cursor(): Point;
}
