type Context = OffscreenCanvasRenderingContext2D;
export type Point = readonly [x: number, y: number];

/** A closed or open curve that runs smoothly through all points. */
function curve(context: Context, points: readonly Point[], closed = true): void {
  const at = (index: number) =>
    closed
      ? points[(index + points.length) % points.length]!
      : points[Math.min(Math.max(index, 0), points.length - 1)]!;
  context.beginPath();
  context.moveTo(...at(0));
  for (let index = 0; index < (closed ? points.length : points.length - 1); index += 1) {
    const [before, from, to, after] = [at(index - 1), at(index), at(index + 1), at(index + 2)];
    context.bezierCurveTo(
      from[0] + (to[0] - before[0]) / 6,
      from[1] + (to[1] - before[1]) / 6,
      to[0] - (after[0] - from[0]) / 6,
      to[1] - (after[1] - from[1]) / 6,
      ...to,
    );
  }
  if (closed) context.closePath();
}

export function fillCurve(context: Context, points: readonly Point[]): void {
  curve(context, points);
  context.fill();
}

export function strokeCurve(context: Context, width: number, points: readonly Point[]): void {
  curve(context, points, false);
  context.lineWidth = width;
  context.stroke();
}

export function dot(context: Context, x: number, y: number, radius: number): void {
  context.beginPath();
  context.arc(x, y, radius, 0, 2 * Math.PI);
  context.fill();
}

export function beads(context: Context, radius: number, count: number, size: number): void {
  for (let index = 0; index < count; index += 1) {
    const angle = (index / count) * 2 * Math.PI;
    dot(context, radius * Math.cos(angle), radius * Math.sin(angle), size);
  }
}

export function star(context: Context, x: number, y: number, radius: number): void {
  context.beginPath();
  for (let corner = 0; corner < 10; corner += 1) {
    const angle = (corner / 10) * 2 * Math.PI - Math.PI / 2;
    const reach = corner % 2 === 0 ? radius : radius * 0.42;
    context.lineTo(x + reach * Math.cos(angle), y + reach * Math.sin(angle));
  }
  context.closePath();
  context.fill();
}

export interface Lettering {
  /** The height of the letters' box. */
  size: number;
  weight?: number;
}

/** A line of text around the point. */
export function text(context: Context, letters: string, [x, y]: Point, lettering: Lettering): void {
  context.save();
  context.translate(x, y);
  setFont(context, lettering);
  context.fillText(letters, 0, 0);
  context.restore();
}

export interface ArcLettering extends Lettering {
  radius: number;
  /** Where the middle of the text stands, clockwise from the top. On the lower half it reads from below. */
  angle?: number;
  /** Between letters, in parts of the size. */
  spacing?: number;
}

export function textOnArc(context: Context, letters: string, lettering: ArcLettering): void {
  const { radius, angle = 0, size, spacing = 0.12 } = lettering;
  const below = Math.cos(angle) < 0;
  context.save();
  setFont(context, lettering);
  const scale = size / FONT_PIXELS;
  const widths = [...letters].map((letter) => (context.measureText(letter).width * scale + spacing * size) / radius);
  context.scale(1 / scale, 1 / scale);
  let start = -widths.reduce((sum, width) => sum + width, 0) / 2;
  for (const [index, letter] of [...letters].entries()) {
    const turn = start + widths[index]! / 2;
    start += widths[index]!;
    context.save();
    context.rotate(below ? angle - turn - Math.PI : angle + turn);
    context.translate(0, below ? radius : -radius);
    context.scale(scale, scale);
    context.fillText(letter, 0, 0);
    context.restore();
  }
  context.restore();
}

/** The canvas draws no font below a pixel, so letters are set large and scaled down. */
const FONT_PIXELS = 100;

function setFont(context: Context, { size, weight = 700 }: Lettering): void {
  context.scale(size / FONT_PIXELS, size / FONT_PIXELS);
  context.font = `${weight} ${FONT_PIXELS}px 'Noto Sans'`;
  context.textAlign = 'center';
  context.textBaseline = 'middle';
}
