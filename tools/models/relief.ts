/** The relief of a coin: a height for every point of a square picture. */
export class Relief {
  readonly size: number;
  readonly heights: Float32Array;
  readonly #canvas: OffscreenCanvas;

  constructor(size: number) {
    this.size = size;
    this.heights = new Float32Array(size * size);
    this.#canvas = new OffscreenCanvas(size, size);
  }

  /**
   * Raises what is painted, or sinks it with a negative height. Its edges rise over the width `bevel`. The painter's
   * coordinates have the middle of the coin at 0, its edge at 1 and y pointing down.
   */
  stamp(height: number, bevel: number, paint: (context: OffscreenCanvasRenderingContext2D) => void): void {
    const { size } = this;
    const context = this.#canvas.getContext('2d', { willReadFrequently: true })!;
    context.reset();
    context.setTransform(size / 2, 0, 0, size / 2, size / 2, size / 2);
    context.lineCap = 'round';
    context.lineJoin = 'round';
    paint(context);
    const { data } = context.getImageData(0, 0, size, size);
    const inside = new Float32Array(size * size);
    for (let index = 0; index < inside.length; index += 1) inside[index] = data[index * 4 + 3]! > 127 ? FAR : 0;
    squaredDistances(inside, size);
    const width = (bevel * size) / 2;
    for (let index = 0; index < inside.length; index += 1) {
      const rise = Math.min(Math.sqrt(inside[index]!) / width, 1);
      this.heights[index]! += height * Math.sqrt(1 - (1 - rise) ** 2);
    }
  }

  /** Lowers everything by what is painted in grey, without any edge: for soft forms such as a cheek. */
  model(height: number, blur: number, paint: (context: OffscreenCanvasRenderingContext2D) => void): void {
    const { size } = this;
    const context = this.#canvas.getContext('2d', { willReadFrequently: true })!;
    context.reset();
    context.filter = `blur(${(blur * size) / 2}px)`;
    context.setTransform(size / 2, 0, 0, size / 2, size / 2, size / 2);
    paint(context);
    const { data } = context.getImageData(0, 0, size, size);
    for (let index = 0; index < this.heights.length; index += 1) {
      this.heights[index]! += (height * data[index * 4 + 3]!) / 255;
    }
  }

  /** The same relief, its hard edges worn as on a coin that has been in many pockets. */
  worn(radius: number): Float32Array {
    return blurred(this.heights, this.size, Math.max(1, Math.round((radius * this.size) / 2)));
  }
}

export function blurred(values: Float32Array, size: number, radius: number): Float32Array {
  let result = values;
  for (let pass = 0; pass < 2; pass += 1) {
    result = blurredRows(result, size, radius, 1, size);
    result = blurredRows(result, size, radius, size, 1);
  }
  return result;
}

function blurredRows(values: Float32Array, size: number, radius: number, step: number, line: number): Float32Array {
  const result = new Float32Array(values.length);
  const weight = 1 / (2 * radius + 1);
  for (let row = 0; row < size; row += 1) {
    const start = row * line;
    const at = (index: number) => values[start + Math.min(Math.max(index, 0), size - 1) * step]!;
    let sum = 0;
    for (let index = -radius; index <= radius; index += 1) sum += at(index);
    for (let index = 0; index < size; index += 1) {
      result[start + index * step] = sum * weight;
      sum += at(index + radius + 1) - at(index - radius);
    }
  }
  return result;
}

const FAR = 1e10;

/** For every point that isn't 0, the squared distance to the next one that is (the exact transform in two passes). */
function squaredDistances(grid: Float32Array, size: number): void {
  for (let row = 0; row < size; row += 1) transformLine(grid, size, row * size, 1);
  for (let column = 0; column < size; column += 1) transformLine(grid, size, column, size);
}

function transformLine(grid: Float32Array, size: number, start: number, step: number): void {
  const values = new Float64Array(size);
  for (let index = 0; index < size; index += 1) values[index] = grid[start + index * step]!;
  const parabolas = new Int32Array(size);
  const borders = new Float64Array(size + 1);
  let last = 0;
  borders[0] = -FAR;
  borders[1] = FAR;
  const crossing = (a: number, b: number) => (values[a]! + a * a - values[b]! - b * b) / (2 * (a - b));
  for (let index = 1; index < size; index += 1) {
    let border = crossing(index, parabolas[last]!);
    while (border <= borders[last]!) {
      last -= 1;
      border = crossing(index, parabolas[last]!);
    }
    last += 1;
    parabolas[last] = index;
    borders[last] = border;
    borders[last + 1] = FAR;
  }
  last = 0;
  for (let index = 0; index < size; index += 1) {
    while (borders[last + 1]! < index) last += 1;
    const parabola = parabolas[last]!;
    grid[start + index * step] = (index - parabola) ** 2 + values[parabola]!;
  }
}
