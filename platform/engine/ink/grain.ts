import { clamp } from '#common';

/**
 * Size of the repeating paper texture (slide units): large enough to hide the repetition, small enough to save memory.
 */
const tileSize = 192;

/** Maximum number of cached tints. A lesson rarely uses more pencil colours. */
const keptTints = 24;

/** How much graphite stays in the hollows and on the peaks of the paper, from 0 to 1. */
export interface Coverage {
  hollows: number;
  peaks: number;
}

/**
 * The paper texture for pencil strokes. It is fixed to the slide, so overlapping strokes darken the same spots, and
 * repainting a stroke doesn't change it.
 */
export class Grain {
  readonly #ratio: number;
  #heights: Float32Array | undefined;
  readonly #tints = new Map<string, CanvasPattern>();

  /** `ratio` is the number of pixels for each slide unit at zoom 1. */
  constructor(ratio: number) {
    this.#ratio = ratio;
  }

  /** Returns a fill pattern for paths in slide units. `color` is "#rrggbb". */
  tint(context: CanvasRenderingContext2D, color: string, coverage: Coverage): CanvasPattern {
    const key = `${color} ${coverage.hollows} ${coverage.peaks}`;
    const known = this.#tints.get(key);
    if (known) return known;
    const oldest = this.#tints.keys().next().value;
    if (this.#tints.size >= keptTints && oldest !== undefined) this.#tints.delete(oldest);
    const pattern = context.createPattern(this.#rub(color, coverage), 'repeat')!;
    pattern.setTransform(new DOMMatrix().scale(1 / this.#ratio));
    this.#tints.set(key, pattern);
    return pattern;
  }

  #rub(color: string, { hollows, peaks }: Coverage): HTMLCanvasElement | OffscreenCanvas {
    const size = Math.round(tileSize * this.#ratio);
    this.#heights ??= heightsOfPaper(size);
    const tile = newTile(size);
    const context = tile.getContext('2d') as CanvasRenderingContext2D;
    const picture = context.createImageData(size, size);
    const [red, green, blue] = [1, 3, 5].map((at) => Number.parseInt(color.slice(at, at + 2), 16));
    for (const [pixel, height] of this.#heights.entries()) {
      picture.data[4 * pixel] = red!;
      picture.data[4 * pixel + 1] = green!;
      picture.data[4 * pixel + 2] = blue!;
      picture.data[4 * pixel + 3] = 255 * clamp(hollows + (peaks - hollows) * height, 0, 1);
    }
    context.putImageData(picture, 0, 0);
    return tile;
  }
}

/** A PDF accepts only canvases of the page, and a worker has none of these. */
function newTile(size: number): HTMLCanvasElement | OffscreenCanvas {
  if (typeof document === 'undefined') return new OffscreenCanvas(size, size);
  const tile = document.createElement('canvas');
  tile.width = size;
  tile.height = size;
  return tile;
}

/** Creates a height map that tiles seamlessly. Most heights are near the middle, few near 0 or 1. */
function heightsOfPaper(size: number): Float32Array {
  const heights = new Float32Array(size * size);
  // Fibres of three sizes, in slide units.
  for (const [fibre, weight] of [
    [0.9, 0.45],
    [1.8, 0.35],
    [5, 0.2],
  ] as const) {
    addFibres(heights, size, Math.round(tileSize / fibre), weight);
  }
  return heights;
}

function addFibres(heights: Float32Array, size: number, cells: number, weight: number): void {
  const random = new Float32Array(cells * cells);
  let seed = cells;
  for (let cell = 0; cell < random.length; cell++) {
    seed = (Math.imul(seed, 1664525) + 1013904223) >>> 0;
    random[cell] = seed / 2 ** 32;
  }
  for (let y = 0; y < size; y++) {
    const row = (y / size) * cells;
    const top = Math.floor(row);
    const down = smooth(row - top);
    for (let x = 0; x < size; x++) {
      const column = (x / size) * cells;
      const left = Math.floor(column);
      const across = smooth(column - left);
      const at = (cellX: number, cellY: number) => random[(cellY % cells) * cells + (cellX % cells)]!;
      const above = at(left, top) + across * (at(left + 1, top) - at(left, top));
      const below = at(left, top + 1) + across * (at(left + 1, top + 1) - at(left, top + 1));
      heights[y * size + x]! += weight * (above + down * (below - above));
    }
  }
}

function smooth(share: number): number {
  return share * share * (3 - 2 * share);
}
