import type { Transform } from '../../records/index.ts';
import { standardFont } from '../../text/fonts.ts';
import { move, multiply, scaleOf } from '../../transform.ts';
import { LetterFonts } from './letter-fonts.ts';
import { exact, matrixOf, short, showPicture } from './operators.ts';
import type { PdfFile } from './pdf-file.ts';
import type { PlacedLetter, SetText, Shaper, WritingStyle } from './shaper.ts';

/** A text as it was written on a canvas. */
export interface Writing {
  readonly text: string;
  readonly x: number;
  readonly y: number;
  /** Maximum width. A longer text is compressed to it. */
  readonly maxWidth: number | undefined;
  /** The context with the font, the alignment and the direction of the text. */
  readonly state: CanvasRenderingContext2D;
  /** Transform from the units of the text to those of the slide. */
  readonly transform: Transform;
}

/**
 * Resolution of texts that must be pictures (pixels per slide unit): 600 per inch, as letters have finer lines than
 * pictures.
 */
const sharpness = 4.2;

/** Width of an invisible letter (thousandths of the size). */
const hiddenAdvance = 500;

/** Writes text that users can select and find. */
export class PdfText {
  readonly #file: PdfFile;
  readonly #shaper: Shaper;
  readonly #fonts: LetterFonts;

  constructor(file: PdfFile, shaper: Shaper) {
    this.#file = file;
    this.#shaper = shaper;
    this.#fonts = new LetterFonts(file);
  }

  /** Loads the fonts of a text. It can be written once `opened` resolves. */
  open(text: string, state: CanvasRenderingContext2D): void {
    this.#shaper.open(text, styleOf(state));
  }

  opened(): Promise<void> {
    return this.#shaper.opened();
  }

  /** Returns operators that write a text in the current colour. */
  write(writing: Writing): string {
    const { text, state } = writing;
    const set = this.#shaper.set(text, styleOf(state));
    if (set && isAsWide(set, text, state)) return this.#outlines(set.letters, writing);
    return `${this.#hidden(writing)}${text.trim() && this.#picture(writing)}`;
  }

  finish(): void {
    this.#fonts.write();
  }

  #picture({ text, x, y, maxWidth, state, transform }: Writing): string {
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
    context.fillText(text, x, y, maxWidth);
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

  /** Invisible letters on top of the picture of a text, so that users can select it. */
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

/** Slant of letters that have no italic form, as in the browser. */
const italicSlant = 0.25;

const segmenter = new Intl.Segmenter(undefined, { granularity: 'grapheme' });

const textStyles = ['font', 'fillStyle', 'direction', 'textAlign', 'textBaseline', 'textRendering'] as const;

/** The page's name for the font of most texts. The engine writes with it on instruments. */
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

/** If the widths differ, the browser has used a font of the computer, whose letters aren't known here. */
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

/** Where a text starts on its line, with y pointing up, and how wide it is. */
function standOf({ text, x, y, maxWidth, state, transform }: Writing) {
  const metrics = state.measureText(text);
  const width = Math.min(metrics.width, maxWidth ?? Number.POSITIVE_INFINITY);
  const start = move(x - startOf(state) * width, y - (metrics.alphabeticBaseline ?? 0));
  return {
    size: sizeOf(state),
    upright: multiply(multiply(transform, start), [1, 0, 0, -1, 0, 0]),
    width,
    natural: metrics.width,
  };
}

/** The share of the text's width that lies to the left of its position. */
function startOf({ textAlign, direction }: CanvasRenderingContext2D): number {
  const isLeft = textAlign === 'left' || textAlign === (direction === 'rtl' ? 'end' : 'start');
  return textAlign === 'center' ? 0.5 : isLeft ? 0 : 1;
}
