import type { Point, Size } from '#common';

export interface FilePosition {
  readonly modelCenter: Point;
  readonly maxSize: Size;
}

/** The share of the view's width and height that several imported files cover, and the gap between them. */
const [coverage, gap] = [0.8, 24];

/** The usual ratio of a picture's width to its height. */
const defaultRatio = 1.5;

/**
 * Places several files side by side. Returns undefined for a single file that wasn't dropped at a point, because the
 * engine places it.
 */
export function placesInView(
  count: number,
  view: { readonly origin: Point; readonly size: Size } | undefined,
  at?: Point,
): readonly FilePosition[] | undefined {
  if (!view || (count === 1 && !at)) return;
  const { origin, size } = view;
  const columns = Math.min(
    count,
    Math.max(1, Math.round(Math.sqrt((count * size.width) / size.height / defaultRatio))),
  );
  const rows = Math.ceil(count / columns);
  const [width, height] = [(coverage * size.width) / columns, (coverage * size.height) / rows];
  const middle = at ?? { x: origin.x + size.width / 2, y: origin.y + size.height / 2 };
  return Array.from({ length: count }, (_, index) => ({
    modelCenter: {
      x: middle.x + ((index % columns) - (columns - 1) / 2) * width,
      y: middle.y + (Math.floor(index / columns) - (rows - 1) / 2) * height,
    },
    maxSize: { width: width - gap, height: height - gap },
  }));
}
