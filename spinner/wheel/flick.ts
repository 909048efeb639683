import type { Point } from '#common';

/** Position and size of the wheel on the page. */
export interface Disc {
  center: Point;
  radius: number;
}

/** Distance from the centre within which a tap spins the wheel. */
const CENTER_REACH = 35;
/** Minimum angle in degrees of a flick that spins the wheel. */
const MIN_TURN = 5;

/** Direction in which a press and its release spin the wheel; undefined if they don't. */
export function spinOnRelease(
  { center, radius }: Disc,
  pressed: Point,
  released: Point,
): 'clockwise' | 'counter' | undefined {
  const [from, to] = [pointAngle(pressed, center), pointAngle(released, center)];
  const distance = (point: Point) => Math.hypot(point.x - center.x, point.y - center.y);
  const isFlick =
    distance(released) <= radius
      ? from !== to
      : distance(pressed) <= radius && Math.abs(shortWay(from, to)) >= MIN_TURN;
  if (distance(released) > CENTER_REACH && !isFlick) return undefined;
  return shortWay(from, to) > 0 ? 'counter' : 'clockwise';
}

/** Angle in degrees, counter-clockwise from 3 o'clock. */
export function pointAngle(point: Point, center: Point): number {
  const angle = (Math.atan2(center.y - point.y, point.x - center.x) * 180) / Math.PI;
  return angle < 0 ? angle + 360 : angle;
}

/** The shorter rotation between two angles. Counter-clockwise is positive. */
function shortWay(from: number, to: number): number {
  const turn = (to - from + 360) % 360;
  return turn > 180 ? turn - 360 : turn;
}
