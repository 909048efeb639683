import type * as HarfBuzz from 'harfbuzzjs';
import { type FontFile, fonts, standardFont } from '../../text/fonts.ts';
import type { Letter } from './letter-fonts.ts';
import { short } from './operators.ts';
import { Outline } from './outline.ts';

/** The style of a text on a canvas. */
export interface WritingStyle {
  readonly families: readonly string[];
  readonly weight: number;
  readonly isItalic: boolean;
  readonly isRightToLeft: boolean;
}

/** A character and its position, in thousandths of the text's size from the start. */
export interface PlacedLetter {
  readonly key: string;
  readonly x: number;
  /** The width of the letter by itself, whatever its neighbours are. */
  readonly advance: number;
  letter(): Letter;
}

export interface SetText {
  readonly letters: readonly PlacedLetter[];
  /** In thousandths of the text's size. */
  readonly width: number;
}

type Unpack = (font: Uint8Array) => Promise<Uint8Array>;

interface OpenFont {
  readonly id: number;
  readonly font: HarfBuzz.Font;
  /** Factor from units of the font to thousandths. */
  readonly scale: number;
  /** How much thicker the lines must be for the requested weight. */
  readonly boldness: number;
}

/** One glyph of a letter, in units of its font. */
interface Part {
  readonly glyph: number;
  readonly x: number;
  readonly y: number;
}

/** Consecutive characters that are in the same font. */
interface Stretch {
  readonly font: OpenFont;
  text: string;
}

const emojiFont = 'NotoColorEmoji';
const emoji = /\p{Emoji_Presentation}|\ufe0f/u;
/** Marks and joiners, which take the font of the character beside them. */
const attached = /^[\p{M}\u200c\u200d]$/u;

/** How much thicker letters without a bold form are drawn (thousandths of the size), as in the browser. */
const boldness = 32;

/** Lays text out as the browser does, and provides the outlines of its letters. */
export class Shaper {
  readonly #harfBuzz: typeof HarfBuzz;
  readonly #unpack: Unpack;
  readonly #faces = new Map<FontFile, HarfBuzz.Face | undefined>();
  readonly #opening = new Map<unknown, Promise<void>>();
  readonly #fonts = new Map<string, OpenFont>();

  private constructor(harfBuzz: typeof HarfBuzz, unpack: Unpack) {
    this.#harfBuzz = harfBuzz;
    this.#unpack = unpack;
  }

  static async load(): Promise<Shaper> {
    const [harfBuzz, { default: unpack }] = await Promise.all([
      import('harfbuzzjs'),
      import('woff2-encoder/decompress'),
    ]);
    return new Shaper(harfBuzz, unpack);
  }

  /** Loads the fonts of a text. It can be laid out once `opened` resolves. */
  open(text: string, style: WritingStyle): void {
    const key = JSON.stringify([text, style]);
    if (!this.#opening.has(key)) this.#opening.set(key, this.#openAll(text, style));
  }

  async opened(): Promise<void> {
    await Promise.all(this.#opening.values());
    this.#opening.clear();
  }

  /**
   * Returns the letters from left to right; undefined for texts that are more than outlines, or that need a font which
   * the board doesn't have.
   */
  set(text: string, style: WritingStyle): SetText | undefined {
    const stretches = this.#stretchesOf(text, style);
    if (!stretches) return undefined;
    if (style.isRightToLeft) stretches.reverse();
    let width = 0;
    const letters = stretches.flatMap((stretch) => {
      const set = this.#setStretch(stretch, width, style);
      width += set.width;
      return set.letters;
    });
    return { letters, width };
  }

  #stretchesOf(text: string, style: WritingStyle): Stretch[] | undefined {
    if (emoji.test(text)) return undefined;
    const stretches: Stretch[] = [];
    let before = '';
    for (const character of text) {
      const last = stretches.at(-1);
      if (attached.test(character)) {
        if (last) last.text += character;
        else before += character;
        continue;
      }
      const font = this.#fontWith(character, style);
      if (!font) return undefined;
      if (last?.font === font) last.text += character;
      else stretches.push({ font, text: before + character });
      before = '';
    }
    return stretches;
  }

  #setStretch({ font, text }: Stretch, start: number, { isRightToLeft }: WritingStyle): SetText {
    const { Buffer, ClusterLevel, Direction, shape } = this.#harfBuzz;
    const buffer = new Buffer();
    buffer.setClusterLevel(ClusterLevel.MONOTONE_CHARACTERS);
    buffer.addText(text);
    buffer.guessSegmentProperties();
    buffer.setDirection(isRightToLeft ? Direction.RTL : Direction.LTR);
    shape(font.font, buffer);
    const glyphs = buffer.getGlyphInfosAndPositions();
    const starts = [...new Set(glyphs.map(({ cluster }) => cluster)), text.length].sort((one, other) => one - other);
    const letters: PlacedLetter[] = [];
    let x = start;
    for (let at = 0; at < glyphs.length; ) {
      // Some characters consist of several glyphs, such as a letter and its dots.
      const { cluster } = glyphs[at]!;
      const parts: Part[] = [];
      const [left, meant] = [x, text.slice(cluster, starts[starts.indexOf(cluster) + 1])];
      let advance = 0;
      for (; glyphs[at]?.cluster === cluster; at += 1) {
        const { codepoint, xAdvance = 0, xOffset = 0, yOffset = 0 } = glyphs[at]!;
        parts.push({ glyph: codepoint, x: (x - left) / font.scale + xOffset, y: yOffset });
        if (xAdvance !== 0) advance += font.font.glyphHAdvance(codepoint) * font.scale;
        x += xAdvance * font.scale;
      }
      const key = [font.id, ...parts.flatMap((part) => [part.glyph, short(part.x), short(part.y)]), meant].join(' ');
      letters.push({ key, x: left, advance, letter: () => letterOf(font, parts, meant, advance) });
    }
    return { letters, width: x - start };
  }

  #fontWith(character: string, style: WritingStyle): OpenFont | undefined {
    const file = fileWith(character, style);
    const face = file && this.#faces.get(file);
    if (!face) return undefined;
    const key = `${[...this.#faces.keys()].indexOf(file)} ${style.weight}`;
    let font = this.#fonts.get(key);
    if (!font) {
      font = this.#withWeight(face, style.weight, file);
      this.#fonts.set(key, font);
    }
    return font;
  }

  #withWeight(face: HarfBuzz.Face, weight: number, file: FontFile): OpenFont {
    const { Font, Variation } = this.#harfBuzz;
    const font = new Font(face);
    const axis = face.getAxisInfos().wght;
    if (axis) font.setVariations([new Variation('wght', Math.max(axis.min, Math.min(weight, axis.max)))]);
    const isThin = weight >= 600 && weightsOf(file)[1] < 600;
    return { id: this.#fonts.size, font, scale: 1000 / face.upem, boldness: isThin ? boldness : 0 };
  }

  async #openAll(text: string, style: WritingStyle): Promise<void> {
    // A text by the engine itself may be the first that needs this font.
    if (style.families[0] === standardFont) await fonts.settled(standardFont, text);
    const files = new Set([...text].flatMap((character) => fileWith(character, style) ?? []));
    for (const file of files) {
      if (!this.#faces.has(file) && !this.#opening.has(file)) this.#opening.set(file, this.#openFile(file));
    }
    await Promise.all([...files].map((file) => this.#opening.get(file)));
  }

  async #openFile(file: FontFile): Promise<void> {
    const { Blob: FontBlob, Face } = this.#harfBuzz;
    try {
      const bytes = new Uint8Array(await file.data.arrayBuffer());
      const isPacked = String.fromCharCode(...bytes.subarray(0, 4)) === 'wOF2';
      this.#faces.set(file, new Face(new FontBlob(isPacked ? await this.#unpack(bytes) : bytes)));
    } catch (error) {
      console.warn(`The letters of the font ${file.name} can’t be read:`, error);
      this.#faces.set(file, undefined);
    }
  }
}

function letterOf({ font, scale, boldness }: OpenFont, parts: readonly Part[], text: string, advance: number): Letter {
  const drawn = parts.flatMap(({ glyph, x, y }) => {
    const outline = Outline.from(font.glyphToPath(glyph));
    const extents = font.glyphExtents(glyph);
    if (outline.isEmpty || !extents) return [];
    const { xBearing, yBearing, width, height } = extents;
    const path = outline.write([scale, 0, 0, scale, x * scale, y * scale]);
    return { path, left: x + xBearing, right: x + xBearing + width, top: y + yBearing, bottom: y + yBearing + height };
  });
  if (drawn.length === 0) return { text, advance };
  const sides = (name: 'left' | 'bottom' | 'right' | 'top') => drawn.map((part) => part[name] * scale);
  const box = [
    Math.min(...sides('left')) - boldness,
    Math.min(...sides('bottom')) - boldness,
    Math.max(...sides('right')) + boldness,
    Math.max(...sides('top')) + boldness,
  ] as const;
  const paths = drawn.map(({ path }) => path).join('');
  return { text, advance, outline: boldness > 0 ? `${boldness} w 1 j\n${paths}B\n` : `${paths}f\n`, box };
}

/**
 * The file from which the browser takes a character: the one with the nearest weight, in the first family that has it.
 */
function fileWith(character: string, { families, weight }: WritingStyle): FontFile | undefined {
  for (const family of families) {
    const [first, ...others] = fonts.filesWith(family, character);
    if (first && family === emojiFont) return undefined;
    const distance = (file: FontFile) => {
      const [lightest, boldest] = weightsOf(file);
      return Math.max(lightest - weight, weight - boldest, 0);
    };
    if (first) return others.reduce((best, file) => (distance(file) < distance(best) ? file : best), first);
  }
  return undefined;
}

function weightsOf({ weight }: FontFile): readonly [lightest: number, boldest: number] {
  const [lightest = 400, boldest = lightest] = weight.split(' ').map(Number);
  return [lightest, boldest];
}
