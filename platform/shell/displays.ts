import type { Point, Rect, Source } from '#common';

export interface Display {
  id: number;
  label: string;
  bounds: Rect;
  /** The area without the taskbar, the menu bar and the dock. */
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
  /** Returns the display that a rectangle overlaps most, or else the nearest one. */
  matching(rect: Rect): Display;
  nearest(point: Point): Display;
  cursor(): Point;
}
