import type { Transform } from '../../records/index.ts';
import { move, multiply, scaleOf } from '../../transform.ts';
import { LetterFonts } from './letter-fonts.ts';
import { exact, matrixOf, showPicture } from './operators.ts';
import type { PdfFile } from './pdf-file.ts';

/** What a canvas was told to write. */
export interface Writing {
  readonly text: string;
  readonly x: number;
  readonly y: number;
  /** The text is pressed together to be no wider. */
  readonly most: number | undefined;
  /** Has the font and how the text stands to its place. */
  readonly state: CanvasRenderingContext2D;
  /** From the units of the text to those of the slide. */
  readonly transform: Transform;
}

/** Pixels to a unit of the slide: letters have finer lines than pictures, and 600 of these make an inch. */
const sharpness = 4.2;

/** Of letters that nobody sees, in thousandths of the size. */
const hiddenAdvance = 500;

/** Writes text that can be selected and found. */
export class PdfText {
  readonly #file: PdfFile;
  readonly #fonts: LetterFonts;

  constructor(file: PdfFile) {
    this.#file = file;
    this.#fonts = new LetterFonts(file);
  }

  /** Answers operators that write it in the colour that is set. */
  write(writing: Writing): string {
    if (!writing.text.trim()) return '';
    return `${this.#hidden(writing)}${this.#picture(writing)}`;
  }

  finish(): void {
    this.#fonts.write();
  }

  #picture({ text, x, y, most, state, transform }: Writing): string {
    const metrics = state.measureText(text);
    const { actualBoundingBoxLeft: left, actualBoundingBoxRight: right } = metrics;
    const { actualBoundingBoxAscent: ascent, actualBoundingBoxDescent: descent } = metrics;
    const edge = 1;
    const canvas = document.createElement('canvas');
    const scale = Math.abs(scaleOf(transform).x) * sharpness;
    const [wide, high] = [left + right + 2 * edge, ascent + descent + 2 * edge];
    canvas.width = Math.max(1, Math.ceil(wide * scale));
    canvas.height = Math.max(1, Math.ceil(high * scale));
    const context = canvas.getContext('2d')!;
    const corner = { x: x - left - edge, y: y - ascent - edge };
    context.setTransform(scale, 0, 0, scale, -corner.x * scale, -corner.y * scale);
    for (const name of textStyles) Reflect.set(context, name, state[name]);
    context.fillText(text, x, y, most);
    const size = { width: canvas.width / scale, height: canvas.height / scale };
    const square = multiply(transform, [size.width, 0, 0, size.height, corner.x, corner.y]);
    return showPicture(this.#file.picture(canvas), square);
  }

  /** Letters without a look, where those of the picture are. */
  #hidden({ text, x, y, most, state, transform }: Writing): string {
    const graphemes = Array.from(segmenter.segment(text.replaceAll('\u200d', '')), ({ segment }) => segment);
    if (state.direction === 'rtl') graphemes.reverse();
    const size = Number(/([\d.]+)px/.exec(state.font)?.[1] ?? 10);
    const metrics = state.measureText(text);
    const width = Math.min(metrics.width, most ?? Number.POSITIVE_INFINITY);
    const stretch = (100 * width) / ((graphemes.length * hiddenAdvance * size) / 1000);
    const start = { x: x - startOf(state) * width, y: y - (metrics.alphabeticBaseline ?? 0) };
    const upright = multiply(multiply(transform, move(start.x, start.y)), [1, 0, 0, -1, 0, 0]);
    const places = graphemes.map((grapheme) =>
      this.#fonts.place(`hidden ${grapheme}`, () => ({ text: grapheme, advance: hiddenAdvance })),
    );
    const shown = places.map(({ font, code }) => `/${font} ${exact(size)} Tf <${code}> Tj`);
    return `BT ${exact(stretch)} Tz ${matrixOf(upright)} Tm ${shown.join(' ')} ET\n`;
  }
}

const segmenter = new Intl.Segmenter(undefined, { granularity: 'grapheme' });

const textStyles = ['font', 'fillStyle', 'direction', 'textAlign', 'textBaseline', 'textRendering'] as const;

/** Which part of the text lies before its place. */
function startOf({ textAlign, direction }: CanvasRenderingContext2D): number {
  const isLeft = textAlign === 'left' || textAlign === (direction === 'rtl' ? 'end' : 'start');
  return textAlign === 'center' ? 0.5 : isLeft ? 0 : 1;
}
