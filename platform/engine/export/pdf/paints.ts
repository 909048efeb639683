import type { Transform } from '../../records/index.ts';
import { multiply } from '../../transform.ts';
import type { PdfFile } from './pdf-file.ts';

/** A fill of repeated tiles, like the pattern of a canvas. */
export class TilePaint {
  readonly #tile: HTMLCanvasElement;
  #transform: Transform = [1, 0, 0, 1, 0, 0];

  constructor(tile: HTMLCanvasElement) {
    this.#tile = tile;
  }

  setTransform({ a = 1, b = 0, c = 0, d = 1, e = 0, f = 0 }: DOMMatrix2DInit = {}): void {
    this.#transform = [a, b, c, d, e, f];
  }

  /** Returns the pattern's name in a PDF. `matrix` leads from the units of the drawing to the page. */
  nameIn(file: PdfFile, matrix: Transform): string {
    return file.tiles(this.#tile, multiply(matrix, this.#transform));
  }
}

/** A gradient along a line or, with six numbers, from one circle to another. */
export class GradientPaint {
  readonly #places: readonly number[];
  readonly #stops: { readonly offset: number; readonly color: readonly number[] }[] = [];

  constructor(places: readonly number[]) {
    this.#places = places;
  }

  addColorStop(offset: number, color: string): void {
    const digits = /^#[\da-f]{6}/i.exec(color)?.[0] ?? '#000000';
    const parts = [1, 3, 5].map((at) => Number.parseInt(digits.slice(at, at + 2), 16) / 255);
    this.#stops.push({ offset, color: parts });
  }

  nameIn(file: PdfFile, matrix: Transform): string {
    const given = [...this.#stops].sort((one, other) => one.offset - other.offset);
    const stops = [{ ...given[0]!, offset: 0 }, ...given, { ...given.at(-1)!, offset: 1 }];
    const steps = stops.slice(1).map(({ color }, at) => ({
      FunctionType: 2,
      Domain: [0, 1],
      C0: [...stops[at]!.color],
      C1: [...color],
      N: 1,
    }));
    const shading = {
      ShadingType: this.#places.length === 6 ? 3 : 2,
      ColorSpace: 'DeviceRGB',
      Coords: [...this.#places],
      Extend: [true, true],
      Function: {
        FunctionType: 3,
        Domain: [0, 1],
        Functions: steps,
        Bounds: stops.slice(1, -1).map(({ offset }) => offset),
        Encode: steps.flatMap(() => [0, 1]),
      },
    };
    return file.name('Pattern', JSON.stringify([shading, matrix]), {
      PatternType: 2,
      Matrix: [...matrix],
      Shading: shading,
    });
  }
}
