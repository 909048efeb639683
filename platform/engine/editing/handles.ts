import type { Point } from '#common';
import type { Transform } from '../records/index.ts';
import type { View } from '../render/view.ts';
import { angleOf, inverse, multiply, rotate, scale, transformPoint } from '../transform.ts';
import type { Frame } from './selection.ts';

/** A side or a corner of a frame: 0 is its left or top, 1 its right or bottom, and 0.5 the middle between them. */
export interface Handle {
  readonly x: 0 | 0.5 | 1;
  readonly y: 0 | 0.5 | 1;
}

/** Corners come first: on a small frame they cover the sides. */
const handles: readonly Handle[] = [
  { x: 0, y: 0 },
  { x: 1, y: 0 },
  { x: 1, y: 1 },
  { x: 0, y: 1 },
  { x: 0.5, y: 0 },
  { x: 1, y: 0.5 },
  { x: 0.5, y: 1 },
  { x: 0, y: 0.5 },
];

/** Hit distance of a handle, and distance of the rotation handle from the frame (style pixels). */
const reach = 18;
const turnDistance = 36;

/** Minimum size of a frame (slide units). */
const defaultMinSize = 4;

/** Position of a handle on the slide. */
export function placeOf({ transform, box }: Frame, { x, y }: Handle): Point {
  const { left, top, right, bottom } = box;
  return transformPoint(transform, { x: left + x * (right - left), y: top + y * (bottom - top) });
}

export function middleOf(frame: Frame): Point {
  return placeOf(frame, { x: 0.5, y: 0.5 });
}

/** Position of the handle that rotates a frame. */
export function turnPlaceOf(frame: Frame, { zoom }: View): Point {
  const middle = middleOf(frame);
  const top = placeOf(frame, { x: 0.5, y: 0 });
  const length = Math.hypot(top.x - middle.x, top.y - middle.y);
  const angle = length > 1e-6 ? Math.atan2(top.y - middle.y, top.x - middle.x) : angleOf(frame.transform) - Math.PI / 2;
  const distance = length + turnDistance / zoom;
  return { x: middle.x + distance * Math.cos(angle), y: middle.y + distance * Math.sin(angle) };
}

/** The handle at a point of the slide: one that resizes the frame, or the one that rotates it. */
export function handleAt(frame: Frame, place: Point, view: View): Handle | 'turn' | undefined {
  const distance = (handle: Point) => Math.hypot(handle.x - place.x, handle.y - place.y) * view.zoom;
  if (distance(turnPlaceOf(frame, view)) <= reach) return 'turn';
  return visibleHandles(frame, view).find((handle) => distance(placeOf(frame, handle)) <= reach);
}

/** The handles that don't overlap on the screen. */
export function visibleHandles(frame: Frame, { zoom }: View): Handle[] {
  const side = (one: Handle, other: Handle) => {
    const [from, to] = [placeOf(frame, one), placeOf(frame, other)];
    return Math.hypot(to.x - from.x, to.y - from.y) * zoom;
  };
  const isWide = side({ x: 0, y: 0 }, { x: 1, y: 0 }) > 3 * reach;
  const isHigh = side({ x: 0, y: 0 }, { x: 0, y: 1 }) > 3 * reach;
  if (isWide && isHigh) return [...handles];
  // A flat frame has handles only at its ends, so that users can drag it by its middle.
  if (isWide) return handles.filter(({ y }) => y === 0.5);
  if (isHigh) return handles.filter(({ x }) => x === 0.5);
  return handles.filter(({ x, y }) => x === 1 && y === 1);
}

/** Which handles keep the aspect ratio of a frame. */
export type RatioHandles = 'none' | 'corners' | 'all';

/** The transform of a frame whose handle is dragged between two points. The opposite side stays. */
export function resized(frame: Frame, handle: Handle, from: Point, to: Point, ratio: RatioHandles): Transform {
  const { transform, box } = frame;
  const back = inverse(transform);
  const [start, end] = [transformPoint(back, from), transformPoint(back, to)];
  const width = Math.max(box.right - box.left, 1e-6);
  const height = Math.max(box.bottom - box.top, 1e-6);
  const wider = (2 * handle.x - 1) * (end.x - start.x);
  const higher = (2 * handle.y - 1) * (end.y - start.y);
  let byX = Math.max((width + wider) / width, Math.min(1, defaultMinSize / width));
  let byY = Math.max((height + higher) / height, Math.min(1, defaultMinSize / height));
  const isCorner = handle.x !== 0.5 && handle.y !== 0.5;
  if (isCorner && ratio !== 'none') {
    byX = (width ** 2 * byX + height ** 2 * byY) / (width ** 2 + height ** 2);
    byY = byX;
  } else if (!isCorner && ratio === 'all') {
    if (handle.x === 0.5) byX = byY;
    else byY = byX;
  }
  const fixed = {
    x: box.left + (1 - handle.x) * (box.right - box.left),
    y: box.top + (1 - handle.y) * (box.bottom - box.top),
  };
  return multiply(multiply(transform, scale(byX, byY, fixed)), back);
}

/** The transform of a frame that a drag rotates around its middle. */
export function turned(frame: Frame, from: Point, to: Point): Transform {
  const middle = middleOf(frame);
  const angle = ({ x, y }: Point) => Math.atan2(y - middle.y, x - middle.x);
  return rotate(angle(to) - angle(from), middle);
}
