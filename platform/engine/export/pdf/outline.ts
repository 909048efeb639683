import type { PathSource } from '../../paths.ts';
import type { Transform } from '../../records/index.ts';
import { short } from './operators.ts';
import { SvgPathReader } from './svg-path.ts';

/** Maximum part of a circle that a single curve draws accurately enough (radians). */
const quarter = Math.PI / 2;

/** A path of lines and cubic curves, as a PDF needs it. It has the methods of a canvas path. */
export class Outline {
  /** Operators of the PDF, each after its coordinates. */
  readonly #steps: (number | string)[] = [];
  #x = 0;
  #y = 0;
  #startX = 0;
  #startY = 0;

  static from(source: PathSource): Outline {
    const outline = new Outline();
    if (typeof source === 'string') new SvgPathReader(source).trace(outline);
    else if (typeof source === 'function') source(outline as unknown as CanvasPath);
    else {
      for (const ring of source.flat()) {
        outline.moveTo(ring[0]!, ring[1]!);
        for (let at = 2; at < ring.length; at += 2) outline.lineTo(ring[at]!, ring[at + 1]!);
        outline.closePath();
      }
    }
    return outline;
  }

  get isEmpty(): boolean {
    return this.#steps.length === 0;
  }

  moveTo(x: number, y: number): void {
    this.#steps.push(x, y, 'm');
    [this.#x, this.#y, this.#startX, this.#startY] = [x, y, x, y];
  }

  lineTo(x: number, y: number): void {
    if (this.isEmpty) this.moveTo(x, y);
    else this.#steps.push(x, y, 'l');
    [this.#x, this.#y] = [x, y];
  }

  bezierCurveTo(x1: number, y1: number, x2: number, y2: number, x: number, y: number): void {
    if (this.isEmpty) this.moveTo(x1, y1);
    this.#steps.push(x1, y1, x2, y2, x, y, 'c');
    [this.#x, this.#y] = [x, y];
  }

  quadraticCurveTo(x1: number, y1: number, x: number, y: number): void {
    if (this.isEmpty) this.moveTo(x1, y1);
    const toward = (from: number, to: number) => from + (2 / 3) * (to - from);
    this.bezierCurveTo(toward(this.#x, x1), toward(this.#y, y1), toward(x, x1), toward(y, y1), x, y);
  }

  rect(x: number, y: number, width: number, height: number): void {
    this.moveTo(x, y);
    this.lineTo(x + width, y);
    this.lineTo(x + width, y + height);
    this.lineTo(x, y + height);
    this.closePath();
  }

  roundRect(x: number, y: number, width: number, height: number, radii: number | readonly number[] = 0): void {
    const [a = 0, b = a, c = a, d = b] = typeof radii === 'number' ? [radii] : radii;
    const max = Math.min(width, height) / 2;
    const corner = (radius: number, centerX: -1 | 1, centerY: -1 | 1, start: number) => {
      const size = Math.min(radius, max);
      const middleX = (centerX < 0 ? x + width : x) + centerX * size;
      const middleY = (centerY < 0 ? y + height : y) + centerY * size;
      this.arc(middleX, middleY, size, start, start + quarter);
    };
    this.moveTo(x + Math.min(a, max), y);
    corner(b, -1, 1, -quarter);
    corner(c, -1, -1, 0);
    corner(d, 1, -1, quarter);
    corner(a, 1, 1, 2 * quarter);
    this.closePath();
  }

  arc(x: number, y: number, radius: number, start: number, end: number, isBackwards = false): void {
    this.ellipse(x, y, radius, radius, 0, start, end, isBackwards);
  }

  /** Angles are in radians, clockwise on the screen. */
  ellipse(
    x: number,
    y: number,
    radiusX: number,
    radiusY: number,
    rotation: number,
    start: number,
    end: number,
    isBackwards = false,
  ): void {
    const way = sweepOf(start, end, isBackwards);
    const count = Math.max(1, Math.ceil(Math.abs(way) / quarter - 1e-9));
    const step = way / count;
    const bulge = (4 / 3) * Math.tan(step / 4);
    const [cos, sin] = [Math.cos(rotation), Math.sin(rotation)];
    const place = (alongX: number, alongY: number) =>
      [
        x + radiusX * alongX * cos - radiusY * alongY * sin,
        y + radiusX * alongX * sin + radiusY * alongY * cos,
      ] as const;
    const first = place(Math.cos(start), Math.sin(start));
    if (this.isEmpty || this.#steps.at(-1) === 'h') this.moveTo(...first);
    else if (Math.hypot(first[0] - this.#x, first[1] - this.#y) > 1e-4) this.lineTo(...first);
    for (let part = 0; part < count; part++) {
      const [from, to] = [start + part * step, start + (part + 1) * step];
      this.bezierCurveTo(
        ...place(Math.cos(from) - bulge * Math.sin(from), Math.sin(from) + bulge * Math.cos(from)),
        ...place(Math.cos(to) + bulge * Math.sin(to), Math.sin(to) - bulge * Math.cos(to)),
        ...place(Math.cos(to), Math.sin(to)),
      );
    }
  }

  closePath(): void {
    if (this.isEmpty || this.#steps.at(-1) === 'h') return;
    this.#steps.push('h');
    [this.#x, this.#y] = [this.#startX, this.#startY];
  }

  /** Returns the path as operators of a PDF, with every point transformed. */
  write([a, b, c, d, e, f]: Transform): string {
    let text = '';
    let x: number | undefined;
    for (const step of this.#steps) {
      if (typeof step === 'string') text += `${step}\n`;
      else if (x === undefined) x = step;
      else {
        text += `${short(a * x + c * step + e)} ${short(b * x + d * step + f)} `;
        x = undefined;
      }
    }
    return text;
  }
}

/** The angle that an arc covers, by the rules of a canvas: at most a full circle. */
function sweepOf(start: number, end: number, isBackwards: boolean): number {
  const round = 2 * Math.PI;
  const way = isBackwards ? start - end : end - start;
  const sweep = way >= round ? round : ((way % round) + round) % round;
  return isBackwards ? -sweep : sweep;
}
