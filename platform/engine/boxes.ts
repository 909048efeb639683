/** The sides of a rectangle. */
export interface Box {
  left: number;
  top: number;
  right: number;
  bottom: number;
}

export function unionBox(one: Box, other: Box): Box {
  return {
    left: Math.min(one.left, other.left),
    top: Math.min(one.top, other.top),
    right: Math.max(one.right, other.right),
    bottom: Math.max(one.bottom, other.bottom),
  };
}

export function boxesOverlap(one: Box, other: Box): boolean {
  return one.left < other.right && other.left < one.right && one.top < other.bottom && other.top < one.bottom;
}

export function isWithin(inner: Box, outer: Box): boolean {
  return (
    inner.left >= outer.left && inner.top >= outer.top && inner.right <= outer.right && inner.bottom <= outer.bottom
  );
}

export function areaOf({ left, top, right, bottom }: Box): number {
  return Math.max(right - left, 0) * Math.max(bottom - top, 0);
}

/** The area to repaint: a few rectangles that cover every added box, and little else. */
export class Damage {
  #boxes: Box[] = [];

  add(box: Box): void {
    let added = box;
    for (let at = this.#boxes.length - 1; at >= 0; at--) {
      const other = this.#boxes[at]!;
      const both = unionBox(added, other);
      // Painting one rectangle costs less than painting two that overlap or lie side by side.
      if (areaOf(both) > 1.2 * (areaOf(added) + areaOf(other))) continue;
      this.#boxes.splice(at, 1);
      added = both;
      at = this.#boxes.length;
    }
    this.#boxes.push(added);
  }

  get isEmpty(): boolean {
    return this.#boxes.length === 0;
  }

  get boxes(): readonly Box[] {
    return this.#boxes;
  }

  /** Returns the rectangles and clears them. */
  take(): Box[] {
    const boxes = this.#boxes;
    this.#boxes = [];
    return boxes;
  }
}

/** Enlarges a box by the same margin on every side. */
export function expandBox({ left, top, right, bottom }: Box, room: number): Box {
  return { left: left - room, top: top - room, right: right + room, bottom: bottom + room };
}
