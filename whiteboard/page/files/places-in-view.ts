import type { Point, Size } from '#common';

export interface Place {
  readonly modelCenter: Point;
  readonly maxSize: Size;
}

/** Files that come together cover so much of what is in view, in shares of width and height, with such gaps between them. */
const [coverage, gap] = [0.8, 24];

/** Most pictures are so many times as wide as high. */
const usualForm = 1.5;

/** Lets several files lie side by side. A single one finds its own place, unless somebody has dropped it. */
export function placesInView(
  count: number,
  view: { readonly origin: Point; readonly size: Size } | undefined,
  at?: Point,
): readonly Place[] | undefined {
  if (!view || (count === 1 && !at)) return;
  const { origin, size } = view;
  const columns = Math.min(count, Math.max(1, Math.round(Math.sqrt((count * size.width) / size.height / usualForm))));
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
