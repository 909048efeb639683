export interface Point {
  x: number;
  y: number;
}

export interface Size {
  width: number;
  height: number;
}

export interface Rect extends Point, Size {}

export function clamp(value: number, low: number, high: number): number {
  return Math.max(low, Math.min(value, high));
}

export function sameRect(one: Rect, other: Rect): boolean {
  return one.x === other.x && one.y === other.y && one.width === other.width && one.height === other.height;
}

export function centerOf({ x, y, width, height }: Rect): Point {
  return { x: x + width / 2, y: y + height / 2 };
}

/**
 * Returns the position at which something of this size is centred in an area. If it is larger than the area, it extends
 * beyond all sides.
 */
export function middleOf(area: Rect, { width, height }: Size, round = Math.round): Point {
  return { x: area.x + round((area.width - width) / 2), y: area.y + round((area.height - height) / 2) };
}

/** Centres a window in a work area, and shrinks it if it is too large. */
export function centerIn(workArea: Rect, size: Size): Rect {
  const fitting = { width: Math.min(size.width, workArea.width), height: Math.min(size.height, workArea.height) };
  return { ...middleOf(workArea, fitting), ...fitting };
}

/** Moves a window inside the area, by the smallest possible distance. */
export function keepInside(window: Rect, area: Rect): Rect {
  return {
    ...window,
    x: clamp(window.x, area.x, area.x + area.width - window.width),
    y: clamp(window.y, area.y, area.y + area.height - window.height),
  };
}

export function liesWithin(rect: Rect, area: Rect): boolean {
  return (
    rect.x >= area.x &&
    rect.y >= area.y &&
    rect.x + rect.width <= area.x + area.width &&
    rect.y + rect.height <= area.y + area.height
  );
}

export function overlaps(one: Rect, other: Rect): boolean {
  return (
    one.x < other.x + other.width &&
    other.x < one.x + one.width &&
    one.y < other.y + other.height &&
    other.y < one.y + one.height
  );
}

export function containsPoint(rect: Rect, point: Point): boolean {
  return point.x >= rect.x && point.x < rect.x + rect.width && point.y >= rect.y && point.y < rect.y + rect.height;
}

/** The smallest rectangle that contains both. */
export function unionRect(one: Rect, other: Rect): Rect {
  const x = Math.min(one.x, other.x);
  const y = Math.min(one.y, other.y);
  return {
    x,
    y,
    width: Math.max(one.x + one.width, other.x + other.width) - x,
    height: Math.max(one.y + one.height, other.y + other.height) - y,
  };
}
