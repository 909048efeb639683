import {
  type CollisionDetection,
  type DroppableContainer,
  getFirstCollision,
  pointerWithin,
  rectIntersection,
} from '@dnd-kit/core';
import type { Point } from '#common';
import type { MenuContainers } from '../layout/menu-containers.ts';
import { DndZone, DropTarget, listOf, zoneOf } from './zone-rules.ts';

type Arguments = Parameters<CollisionDetection>[0];

/**
 * Returns the drop target below the pointer. Within a zone, it is always a tool: the nearest one if the pointer is
 * between them.
 */
export function findTarget(args: Arguments, containers: MenuContainers): string | undefined {
  const underPointer = pointerWithin(args);
  const found = getFirstCollision(underPointer.length > 0 ? underPointer : rectIntersection(args), 'id');
  if (found === null) return undefined;
  const isContainer = found === DropTarget.MENU_BAR || found === DropTarget.APPS_MENU;
  return isContainer ? findMember(args, containers, found) : String(found);
}

function findMember(args: Arguments, containers: MenuContainers, container: string): string {
  const zone = zoneOf(containers, container)!;
  const ids = new Set<string>(listOf(containers, zone).map(({ id }) => id));
  if (zone === DndZone.APPS_MENU) ids.add(DropTarget.APPEND);
  ids.delete(String(args.active.id));
  const members = args.droppableContainers.filter(({ id }) => ids.has(String(id)));
  const hit = getFirstCollision(pointerWithin({ ...args, droppableContainers: members }), 'id');
  const nearest = hit ?? nearestOf(members, args, zone === DndZone.MENU_BAR ? distanceAlong : distance);
  return nearest === undefined ? container : String(nearest);
}

function nearestOf(
  members: readonly DroppableContainer[],
  { droppableRects, pointerCoordinates: pointer }: Arguments,
  measure: (from: Point, to: Point) => number,
) {
  if (!pointer) return members[0]?.id;
  const distances = members.flatMap(({ id }) => {
    const rect = droppableRects.get(id);
    return rect ? [{ id, far: measure(pointer, centreOf(rect)) }] : [];
  });
  return distances.sort((one, other) => one.far - other.far)[0]?.id;
}

export function centreOf({ left, top, width, height }: Pick<DOMRect, 'left' | 'top' | 'width' | 'height'>): Point {
  return { x: left + width / 2, y: top + height / 2 };
}

/** Only the horizontal distance counts, because the bar is a single row. */
function distanceAlong(from: Point, to: Point): number {
  return Math.abs(from.x - to.x);
}

function distance(from: Point, to: Point): number {
  return Math.hypot(from.x - to.x, from.y - to.y);
}
