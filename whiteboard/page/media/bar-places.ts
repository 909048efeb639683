import { clamp, type Point, type Size } from '#common';
import type { EnginePlayerState } from '#platform/engine';

/** Style pixels: half the width of a bar, its height with what stays free around it, and how far it stands from its object. */
const halfWidth = { player: 235, camera: 130 };
const height = 68;
const distance = 14;
/** What other bars take at the edges of the window. */
const taken = { top: 80, bottom: 215, side: 12 };

/** How much lower the controls stand where the selection has its bar between them and their object (style pixels). */
export const lowering = height + distance;

/** The lowest place for a bar that goes with an object, clear of the tools. */
export function lowestPlace(windowHeight: number): number {
  return Math.max(taken.top, windowHeight - taken.bottom);
}

/**
 * Where the controls stand: each below its object, as far as the window reaches, and none over another. `lowered` has the
 * bar of the selection between it and its object.
 */
export function barPlaces(
  players: readonly EnginePlayerState[],
  window: Size,
  lowered: string | undefined,
): ReadonlyMap<string, Point> {
  const places = new Map<string, Point>();
  for (const { uniqueId, kind, boundingRect } of players) {
    const { origin, size } = boundingRect;
    const half = kind === 'camera' ? halfWidth.camera : halfWidth.player;
    const side = Math.min(half + taken.side, window.width / 2);
    const below = origin.y + size.height + distance + (uniqueId === lowered ? lowering : 0);
    const place = {
      x: clamp(origin.x + size.width / 2, side, window.width - side),
      y: clamp(below, taken.top, lowestPlace(window.height)),
    };
    const other = () =>
      [...places.values()].find(({ x, y }) => Math.abs(x - place.x) < 2 * half && Math.abs(y - place.y) < height);
    for (let under = other(); under && place.y > taken.top; under = other()) place.y = under.y - height;
    places.set(uniqueId, place);
  }
  return places;
}
