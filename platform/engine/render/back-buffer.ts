import type { Point } from '#common';
import type { Box } from '../boxes.ts';

/** Position of a canvas on the screen. */
export type Corner = Pick<Box, 'left' | 'top'>;

/** Draws everything that is visible in some pixels of the screen, on a canvas that begins at `corner`. */
export type Compose = (context: CanvasRenderingContext2D, pixels: Box, corner: Corner) => void;

/**
 * Width and height of the buffer (pixels). Parts that don't fit are drawn directly: that happens only with large
 * changes, not while drawing.
 */
const size = 1024;

/**
 * Draws changed parts off-screen, and copies them when all are complete. A desynchronized canvas may be shown at any
 * moment, so drawing on it directly would flicker.
 */
export class BackBuffer {
  readonly #context: CanvasRenderingContext2D;

  constructor() {
    const canvas = document.createElement('canvas');
    canvas.width = size;
    canvas.height = size;
    this.#context = canvas.getContext('2d')!;
  }

  show(screen: CanvasRenderingContext2D, parts: readonly Box[], compose: Compose): void {
    const rows = new Rows();
    const places = parts.map((pixels) => {
      const place = rows.place(pixels);
      if (place) compose(this.#context, pixels, { left: pixels.left - place.x, top: pixels.top - place.y });
      return place;
    });
    for (const [index, pixels] of parts.entries()) {
      const { left, top } = pixels;
      const extent = [pixels.right - left, pixels.bottom - top] as const;
      const place = places[index];
      screen.save();
      screen.beginPath();
      screen.rect(left, top, ...extent);
      screen.clip();
      if (place) {
        screen.globalCompositeOperation = 'copy';
        screen.drawImage(this.#context.canvas, place.x, place.y, ...extent, left, top, ...extent);
      } else {
        compose(screen, pixels, { left: 0, top: 0 });
      }
      screen.restore();
    }
  }
}

/** Places rectangles in the buffer, in rows from the top. */
class Rows {
  #x = 0;
  #y = 0;
  #height = 0;

  place({ left, top, right, bottom }: Box): Point | undefined {
    const width = right - left;
    const height = bottom - top;
    if (this.#x + width > size) {
      this.#x = 0;
      this.#y += this.#height;
      this.#height = 0;
    }
    if (width > size || this.#y + height > size) return;
    const place = { x: this.#x, y: this.#y };
    this.#x += width;
    this.#height = Math.max(this.#height, height);
    return place;
  }
}
