/*
 * Keeps a row of simulated displays and answers which one a point or rectangle belongs to. The
 * panels hold what was asked for, and the displays are computed afresh from them after each
 * change, so positions follow from the order alone. A change replaces both lists first and then
 * queues events for the differences, matched by id.
 */
import { centerOf, clamp, containsPoint, Emitter, type Point, type Rect, type Size, sameRect } from '#common';
import type { Display, DisplayMetric, Displays, DisplaysEvents, Platform } from '#platform/shell';
import { type DisplayChange, workAreaOf } from '#platform/shell/wire';
import type { EventQueue } from '../event-queue.ts';

export interface DisplayOptions extends Size {
  label?: string;
  scaleFactor?: number;
}

/**
 * The id stays with a panel when its neighbours change, whereas its position doesn't.
 */
type Panel = DisplayOptions & { id: number };

/** The displays of the desktop, side by side. The first is the primary one. */
export class VirtualDisplays extends Emitter<DisplaysEvents> implements Displays {
  readonly #platform: Platform;
  readonly #eventQueue: EventQueue;
  #panels: readonly Panel[];
  #displays: readonly Display[];
  #cursor: Point = { x: 0, y: 0 };
  #lastId: number;

  constructor(platform: Platform, eventQueue: EventQueue, displays: readonly DisplayOptions[]) {
    super();
    this.#platform = platform;
    this.#eventQueue = eventQueue;
    this.#panels = displays.map((display, index) => ({ ...display, id: index + 1 }));
    // Ids count up from here and aren't used again: after displays 1 and 2, the next is 3, even if
    // 2 has been removed.
    this.#lastId = displays.length;
    this.#displays = layOut(platform, this.#panels);
  }

  all(): readonly Display[] {
    return this.#displays;
  }

  primary(): Display {
    // Needs at least one display from the constructor. After that, `apply` refuses to remove the
    // last.
    return this.#displays[0]!;
  }

  matching(rect: Rect): Display {
    return matchingDisplay(this.#displays, rect);
  }

  nearest(point: Point): Display {
    // A point has no area and would overlap nothing, so it is treated as a rectangle of one pixel.
    return matchingDisplay(this.#displays, { ...point, width: 1, height: 1 });
  }

  cursor(): Point {
    return this.#cursor;
  }

  moveCursor(to: Point): void {
    this.#cursor = to;
  }

  /** Adds, removes or resizes a display. The last one can't be removed. */
  apply(change: DisplayChange): void {
    if (change.kind === 'add') {
      this.#lastId += 1;
      this.#arrange([...this.#panels, { id: this.#lastId, label: change.label, ...change.size }]);
    } else if (change.kind === 'resize') {
      // An unknown id changes no panel, so the comparison finds nothing to report.
      this.#arrange(this.#panels.map((panel) => (panel.id === change.id ? { ...panel, ...change.size } : panel)));
    } else if (this.#panels.length > 1) {
      this.#arrange(this.#panels.filter((panel) => panel.id !== change.id));
    }
  }

  /**
   * Removing the first of two displays, 1920 and 1280 wide, moves the second from x = 1920 to 0.
   * It becomes the primary one and reports changed metrics before the removal is reported.
   */
  #arrange(panels: readonly Panel[]): void {
    const before = this.#displays;
    this.#panels = panels;
    this.#displays = layOut(this.#platform, panels);
    // Bound because `add` is called without its object below. Listeners run from the queue and
    // find the new layout in place.
    const say = this.#eventQueue.add.bind(this.#eventQueue);
    for (const display of this.#displays) {
      const old = before.find(({ id }) => id === display.id);
      if (!old) say(() => this.emit('added', display));
      const changed = old ? changedMetrics(old, display) : [];
      if (changed.length > 0) say(() => this.emit('metrics-changed', display, changed));
    }
    for (const old of before) {
      if (!panels.some(({ id }) => id === old.id)) say(() => this.emit('removed', old));
    }
  }
}

/** Returns the display that a rectangle overlaps most, or else the nearest one. */
function matchingDisplay(displays: readonly Display[], rect: Rect): Display {
  // The strict comparison lets the earlier display win a tie.
  const best = displays.reduce((one, other) => (shared(other.bounds, rect) > shared(one.bounds, rect) ? other : one));
  if (shared(best.bounds, rect) > 0) return best;
  const middle = centerOf(rect);
  return displays.reduce((one, other) => (distance(other.bounds, middle) < distance(one.bounds, middle) ? other : one));
}

function layOut(platform: Platform, panels: readonly Panel[]): Display[] {
  // Sums the widths so far: displays 1920 and 1280 wide start at 0 and 1920.
  let x = 0;
  return panels.map(({ id, label, scaleFactor, width, height }, index) => {
    const bounds = { x, y: 0, width, height };
    x += width;
    return {
      id,
      label: label ?? `Display ${id}`,
      bounds,
      workArea: workAreaOf(platform, bounds, index === 0),
      scaleFactor: scaleFactor ?? 1,
    };
  });
}

function changedMetrics(before: Display, now: Display): DisplayMetric[] {
  const changed: DisplayMetric[] = [];
  if (!sameRect(before.bounds, now.bounds)) changed.push('bounds');
  if (!sameRect(before.workArea, now.workArea)) changed.push('workArea');
  if (before.scaleFactor !== now.scaleFactor) changed.push('scaleFactor');
  return changed;
}

/**
 * Returns the overlapping area, or 0 if the rectangles only touch. Each side is limited to 0
 * before multiplying, since two negative sides would otherwise give a positive area.
 */
function shared(one: Rect, other: Rect): number {
  const width = Math.min(one.x + one.width, other.x + other.width) - Math.max(one.x, other.x);
  const height = Math.min(one.y + one.height, other.y + other.height) - Math.max(one.y, other.y);
  return Math.max(0, width) * Math.max(0, height);
}

function distance(rect: Rect, point: Point): number {
  if (containsPoint(rect, point)) return 0;
  // The nearest point of the rectangle. For a point beyond a corner both coordinates are limited,
  // so the distance is the diagonal.
  const x = clamp(point.x, rect.x, rect.x + rect.width);
  const y = clamp(point.y, rect.y, rect.y + rect.height);
  return Math.hypot(point.x - x, point.y - y);
}
