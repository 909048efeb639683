import type { Point } from '#common';

/** The wheel on the page. */
export interface Disc {
  center: Point;
  radius: number;
}

/** From the middle in which a tap spins the wheel. */
const CENTER_REACH = 35;
/** Degrees that a flick out of the wheel has to turn it. */
const LEAST_TURN = 5;

/** Which way a press that was let go at another point spins the wheel, if at all. */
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
      : distance(pressed) <= radius && Math.abs(shortWay(from, to)) >= LEAST_TURN;
  if (distance(released) > CENTER_REACH && !isFlick) return undefined;
  return shortWay(from, to) > 0 ? 'counter' : 'clockwise';
}

/** In degrees counter-clockwise as seen, from 3 o'clock. */
export function pointAngle(point: Point, center: Point): number {
  const angle = (Math.atan2(center.y - point.y, point.x - center.x) * 180) / Math.PI;
  return angle < 0 ? angle + 360 : angle;
}

/** Counter-clockwise is positive. */
function shortWay(from: number, to: number): number {
  const turn = (to - from + 360) % 360;
  return turn > 180 ? turn - 360 : turn;
}
