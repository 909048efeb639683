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

/** The point in the middle of a rectangle. */
export function centerOf({ x, y, width, height }: Rect): Point {
  return { x: x + width / 2, y: y + height / 2 };
}

/** Where something of this size stands in the middle of an area. What is larger than the area juts out on all sides. */
export function middleOf(area: Rect, { width, height }: Size, round = Math.round): Point {
  return { x: area.x + round((area.width - width) / 2), y: area.y + round((area.height - height) / 2) };
}

/** The middle of a work area; a window that is too large for it becomes smaller. */
export function centerIn(workArea: Rect, size: Size): Rect {
  const fitting = { width: Math.min(size.width, workArea.width), height: Math.min(size.height, workArea.height) };
  return { ...middleOf(workArea, fitting), ...fitting };
}

/** Where a window belongs so that it stays reachable: inside the area, moved as little as possible. */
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

/** The smallest rectangle that holds both. */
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
