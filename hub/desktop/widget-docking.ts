import type { Rect } from '#common';
import type { DockOptions, DockSide, Insets, WidgetInstance } from '#hub';

/** A window that is dropped within this distance of an edge docks there (pixels). */
const SNAP_THRESHOLD = 20;
/** A docked window that is dragged farther than this from its edge is undocked (pixels). */
const DRAG_AWAY_DISTANCE = 50;

type DockRecord = Pick<WidgetInstance, 'allowDock' | 'allowAutoDock' | 'dockedSide' | 'dockSettings'>;

/** Returns the part of the work area in which windows dock to a side. */
export function dockArea({ dockSettings }: Pick<DockRecord, 'dockSettings'>, side: DockSide, workArea: Rect): Rect {
  return inset(workArea, dockSettings?.[side]?.bounds);
}

/** Returns how a window that was just moved docks automatically; undefined if it doesn't. */
export function checkAutoDock(widget: DockRecord, window: Rect, workArea: Rect): DockOptions | undefined {
  if (!widget.allowDock || !widget.allowAutoDock || widget.dockedSide) return undefined;
  const reached: Readonly<Record<Exclude<DockSide, 'center'>, (area: Rect) => boolean>> = {
    left: (area) => window.x <= area.x + SNAP_THRESHOLD,
    right: (area) => window.x + window.width >= area.x + area.width - SNAP_THRESHOLD,
    top: (area) => window.y <= area.y + SNAP_THRESHOLD,
    bottom: (area) => window.y + window.height >= area.y + area.height - SNAP_THRESHOLD,
  };
  const sides = Object.keys(reached) as (keyof typeof reached)[];
  const side = sides.find((candidate) => reached[candidate](dockArea(widget, candidate, workArea)));
  if (!side) return undefined;
  const { width, height, snapDistance = 0 } = widget.dockSettings?.[side] ?? {};
  return { side, width, height, snapDistance };
}

export function isDraggedAwayFromDock(window: Rect, side: DockSide, area: Rect): boolean {
  switch (side) {
    case 'left':
      return window.x > area.x + DRAG_AWAY_DISTANCE;
    case 'right':
      return window.x < area.x + area.width - window.width - DRAG_AWAY_DISTANCE;
    case 'top':
      return window.y > area.y + DRAG_AWAY_DISTANCE;
    case 'bottom':
      return window.y < area.y + area.height - window.height - DRAG_AWAY_DISTANCE;
    default:
      return false;
  }
}

function inset(area: Rect, { top = 0, bottom = 0, left = 0, right = 0 }: Partial<Insets> = {}): Rect {
  return {
    x: area.x + left,
    y: area.y + top,
    width: area.width - left - right,
    height: area.height - top - bottom,
  };
}
