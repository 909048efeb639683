import type { Point } from '#common';
import type { Box } from './boxes.ts';
import type { Transform } from './records/index.ts';

export const identity: Transform = [1, 0, 0, 1, 0, 0];

export function transformPoint([a, b, c, d, e, f]: Transform, { x, y }: Point): Point {
  return { x: a * x + c * y + e, y: b * x + d * y + f };
}

/** Returns a transform that applies `other` first, and then `one`. */
export function multiply(one: Transform, other: Transform): Transform {
  const [a, b, c, d, e, f] = one;
  const [g, h, i, j, k, l] = other;
  return [a * g + c * h, b * g + d * h, a * i + c * j, b * i + d * j, a * k + c * l + e, b * k + d * l + f];
}

export function inverse([a, b, c, d, e, f]: Transform): Transform {
  const size = a * d - b * c;
  return [d / size, -b / size, -c / size, a / size, (c * f - d * e) / size, (b * e - a * f) / size];
}

export function move(x: number, y: number): Transform {
  return [1, 0, 0, 1, x, y];
}

/** `angle` is in radians, clockwise on the screen. */
export function rotate(angle: number, { x, y }: Point = { x: 0, y: 0 }): Transform {
  const cos = Math.cos(angle);
  const sin = Math.sin(angle);
  return [cos, sin, -sin, cos, x - cos * x + sin * y, y - sin * x - cos * y];
}

export function scale(byX: number, byY: number, { x, y }: Point = { x: 0, y: 0 }): Transform {
  return [byX, 0, 0, byY, x - byX * x, y - byY * y];
}

/** The angle by which a transform rotates, in radians. */
export function angleOf([a, b]: Transform): number {
  return Math.atan2(b, a);
}

/** The factors by which a transform scales width and height. The height is negative if it also mirrors. */
export function scaleOf([a, b, c, d]: Transform): { x: number; y: number } {
  const x = Math.hypot(a, b);
  return { x, y: (a * d - b * c) / x };
}

/** The factor for an object that keeps its aspect ratio: the one of the two that changes more. */
export function strongerScale(byX: number, byY: number): number {
  return Math.abs(Math.log(byX)) > Math.abs(Math.log(byY)) ? byX : byY;
}

/** The box around a transformed box. */
export function transformBox(transform: Transform | undefined, box: Box): Box {
  if (!transform) return box;
  const [a, b, c, d, e, f] = transform;
  const x = [a * box.left, a * box.right, c * box.top, c * box.bottom] as const;
  const y = [b * box.left, b * box.right, d * box.top, d * box.bottom] as const;
  return {
    left: Math.min(x[0], x[1]) + Math.min(x[2], x[3]) + e,
    top: Math.min(y[0], y[1]) + Math.min(y[2], y[3]) + f,
    right: Math.max(x[0], x[1]) + Math.max(x[2], x[3]) + e,
    bottom: Math.max(y[0], y[1]) + Math.max(y[2], y[3]) + f,
  };
}

export function boxAround(points: readonly Point[]): Box {
  return {
    left: Math.min(...points.map(({ x }) => x)),
    top: Math.min(...points.map(({ y }) => y)),
    right: Math.max(...points.map(({ x }) => x)),
    bottom: Math.max(...points.map(({ y }) => y)),
  };
}

/** Rounds positions to a hundredth of a unit, and the rest to a millionth, to keep records short. */
export function rounded([a, b, c, d, e, f]: Transform): Transform {
  const fine = (value: number) => Math.round(value * 1e6) / 1e6;
  const coarse = (value: number) => Math.round(value * 100) / 100;
  return [fine(a), fine(b), fine(c), fine(d), coarse(e), coarse(f)];
}
