import type { Transform } from '../../records/index.ts';
import { standardFont } from '../../text/fonts.ts';
import { move, multiply, scaleOf } from '../../transform.ts';
import { LetterFonts } from './letter-fonts.ts';
import { exact, matrixOf, short, showPicture } from './operators.ts';
import type { PdfFile } from './pdf-file.ts';
import type { PlacedLetter, SetText, Shaper, WritingStyle } from './shaper.ts';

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
  readonly #shaper: Shaper;
  readonly #fonts: LetterFonts;

  constructor(file: PdfFile, shaper: Shaper) {
    this.#file = file;
    this.#shaper = shaper;
    this.#fonts = new LetterFonts(file);
  }

  /** Gets a text ready to be written, once `opened` resolves. */
  open(text: string, state: CanvasRenderingContext2D): void {
    this.#shaper.open(text, styleOf(state));
  }

  opened(): Promise<void> {
    return this.#shaper.opened();
  }

  /** Answers operators that write it in the colour that is set. */
  write(writing: Writing): string {
    const { text, state } = writing;
    const set = this.#shaper.set(text, styleOf(state));
    if (set && isAsWide(set, text, state)) return this.#outlines(set.letters, writing);
    return `${this.#hidden(writing)}${text.trim() && this.#picture(writing)}`;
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

  #outlines(letters: readonly PlacedLetter[], writing: Writing): string {
    const { size, upright, width, natural } = standOf(writing);
    const slant: Transform = [1, 0, styleOf(writing.state).isItalic ? italicSlant : 0, 1, 0, 0];
    const written = [`BT ${exact((100 * width) / natural)} Tz\n`];
    let [font, end] = ['', 0];
    let codes: string[] = [];
    const show = () => {
      if (codes.length > 0) written.push(`[${codes.join('')}] TJ\n`);
      codes = [];
    };
    for (const { key, x, advance, letter } of letters) {
      const place = this.#fonts.place(key, letter);
      if (place.font !== font) {
        show();
        const start = move((x * size * width) / natural / 1000, 0);
        written.push(`/${place.font} ${exact(size)} Tf ${matrixOf(multiply(multiply(upright, start), slant))} Tm\n`);
      } else if (Math.abs(x - end) > 0.5) codes.push(short(end - x));
      codes.push(`<${place.code}>`);
      [font, end] = [place.font, x + advance];
    }
    show();
    return `${written.join('')}ET\n`;
  }

  /** Letters without a look, where those of the picture are. */
  #hidden(writing: Writing): string {
    const { text, state } = writing;
    const graphemes = Array.from(segmenter.segment(text.replaceAll('\u200d', '')), ({ segment }) => segment);
    if (state.direction === 'rtl') graphemes.reverse();
    const { size, upright, width } = standOf(writing);
    const stretch = (100 * width) / ((graphemes.length * hiddenAdvance * size) / 1000);
    const shown = graphemes.map((grapheme) => {
      const { font, code } = this.#fonts.place(`hidden ${grapheme}`, () => ({
        text: grapheme,
        advance: hiddenAdvance,
      }));
      return `/${font} ${exact(size)} Tf <${code}> Tj`;
    });
    return `BT ${exact(stretch)} Tz ${matrixOf(upright)} Tm ${shown.join(' ')} ET\n`;
  }
}

/** How letters without an italic form lean, as in the browser. */
const italicSlant = 0.25;

const segmenter = new Intl.Segmenter(undefined, { granularity: 'grapheme' });

const textStyles = ['font', 'fillStyle', 'direction', 'textAlign', 'textBaseline', 'textRendering'] as const;

/** The same font as that of most texts: what the engine writes on instruments has it from the page. */
const interfaceFont = 'Noto Sans';

function styleOf({ font, direction }: CanvasRenderingContext2D): WritingStyle {
  const [, looks = '', families = ''] = /^(.*?)[\d.]+px (.*)$/.exec(font) ?? [];
  return {
    families: families.split(',').map((family) => {
      const name = family.trim().replaceAll('"', '');
      return name === interfaceFont ? standardFont : name;
    }),
    weight: /\bbold\b/.test(looks) ? 700 : Number(/\d+/.exec(looks)?.[0] ?? 400),
    isItalic: /\b(italic|oblique)\b/.test(looks),
    isRightToLeft: direction === 'rtl',
  };
}

/** Otherwise the browser has taken a font of the computer, of which nobody here knows the letters. */
function isAsWide({ width }: SetText, text: string, state: CanvasRenderingContext2D): boolean {
  state.save();
  state.textRendering = 'geometricPrecision';
  const expected = state.measureText(text).width;
  state.restore();
  const size = sizeOf(state);
  return Math.abs((width * size) / 1000 - expected) < 0.005 * expected + 0.01 * size;
}

function sizeOf({ font }: CanvasRenderingContext2D): number {
  return Number(/([\d.]+)px/.exec(font)?.[1] ?? 10);
}

/** Where a text begins on its line, bottom up, and how wide it is. */
function standOf({ text, x, y, most, state, transform }: Writing) {
  const metrics = state.measureText(text);
  const width = Math.min(metrics.width, most ?? Number.POSITIVE_INFINITY);
  const start = move(x - startOf(state) * width, y - (metrics.alphabeticBaseline ?? 0));
  return {
    size: sizeOf(state),
    upright: multiply(multiply(transform, start), [1, 0, 0, -1, 0, 0]),
    width,
    natural: metrics.width,
  };
}

/** Which part of the text lies before its place. */
function startOf({ textAlign, direction }: CanvasRenderingContext2D): number {
  const isLeft = textAlign === 'left' || textAlign === (direction === 'rtl' ? 'end' : 'start');
  return textAlign === 'center' ? 0.5 : isLeft ? 0 : 1;
}
