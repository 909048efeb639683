import { type CodeRange, hasCharacter, parseUnicodeRange } from './unicode-range.ts';

/** One file of a font, as the host hands it over. */
export interface FontFile {
  readonly name: string;
  readonly data: Blob;
  /** The characters in it, as a style sheet writes them. */
  readonly unicodeRange: string;
  /** One weight, or the lightest and the boldest. */
  readonly weight: string;
}

/** Called with the name of a font that a text needs, and with the characters that are needed of it. */
export type OnMissingFont = (name: string, characters: string) => void;

/** Who didn't get a font asks again after so long (milliseconds). */
const patience = 30_000;

/** The fonts of the boards' texts. They belong to the page, so there is one store of them. */
export class Fonts {
  /** Grows with every font: whatever was laid out before may look different now. */
  generation = 0;
  #onMissing: OnMissingFont | undefined;
  readonly #ranges = new Map<string, readonly CodeRange[]>();
  readonly #asked = new Map<string, number>();
  readonly #waiting = new Set<() => void>();

  /** Without a host the texts make do with the fonts of the page. */
  onMissing(callback: OnMissingFont | undefined): void {
    this.#onMissing = callback;
    this.#asked.clear();
  }

  async add({ name, data, unicodeRange, weight }: FontFile): Promise<void> {
    const face = new FontFace(name, await data.arrayBuffer(), { unicodeRange, weight });
    document.fonts.add(await face.load());
    this.#ranges.set(name, [...(this.#ranges.get(name) ?? []), ...parseUnicodeRange(unicodeRange)]);
    this.generation++;
    const waiting = [...this.#waiting];
    this.#waiting.clear();
    for (const tell of waiting) tell();
  }

  /** Asks the host for what a text still lacks. `arrived` is called once, with the next font that comes. */
  need(font: string, text: string, arrived: () => void): void {
    const missing = new Map<string, string>();
    for (const character of new Set(text)) {
      for (const name of fontsFor(font, character)) {
        if (this.#has(name, character)) continue;
        this.#waiting.add(arrived);
        if (this.#mayAsk(name, character)) missing.set(name, (missing.get(name) ?? '') + character);
      }
    }
    for (const [name, characters] of missing) this.#onMissing?.(name, characters);
  }

  #has(name: string, character: string): boolean {
    return hasCharacter(this.#ranges.get(name) ?? [], character);
  }

  #mayAsk(name: string, character: string): boolean {
    const key = name + character;
    const now = Date.now();
    if (now - (this.#asked.get(key) ?? Number.NEGATIVE_INFINITY) < patience) return false;
    this.#asked.set(key, now);
    return true;
  }
}

export const fonts = new Fonts();

const standard = 'NotoSans';

/** The scripts that have a font of their own. The order decides where two have the same character. */
const scripts: readonly (readonly [font: string, script: RegExp])[] = [
  ['NotoSansArabic', /\p{Script=Arabic}/u],
  ['NotoSansHebrew', /\p{Script=Hebrew}/u],
  ['NotoSansThaiLooped', /\p{Script=Thai}/u],
  ['NotoSansJP', /[\p{Script=Hiragana}\p{Script=Katakana}\u3000-\u303f\uff00-\uffef]/u],
  ['NotoSansKR', /\p{Script=Hangul}/u],
  ['NotoSansSC', /\p{Script=Han}/u],
  ['NotoSansBengali', /\p{Script=Bengali}/u],
  ['NotoSansGeorgian', /\p{Script=Georgian}/u],
  ['NotoSansOriya', /\p{Script=Oriya}/u],
  ['NotoSansSinhala', /\p{Script=Sinhala}/u],
  ['NotoSansTamil', /\p{Script=Tamil}/u],
  ['NotoSansLaoLooped', /\p{Script=Lao}/u],
  ['NotoSansSymbols2', /[\u2600-\u27bf]/u],
  ['NotoSansMath', /[\u2200-\u22ff\u{1d400}-\u{1d7ff}]/u],
  ['NotoColorEmoji', /[\p{Emoji_Presentation}\u2600-\u27bf]/u],
];

const fallbacks = [standard, ...scripts.map(([font]) => font)].map((font) => `"${font}"`).join(', ');

/** The families of a style, the chosen font first. A stored text may name any font: nothing else gets into the style. */
export function familiesOf(font: string): string {
  return `"${font.replace(/[^\p{L}\p{N} _-]/gu, '')}", ${fallbacks}, sans-serif`;
}

/** Where a character may come from. */
function fontsFor(font: string, character: string): readonly string[] {
  if (/\s/.test(character)) return [];
  const own = scripts.filter(([, script]) => script.test(character)).map(([name]) => name);
  if (own.length > 0) return own;
  return font === standard || character <= '\u00ff' ? [font] : [font, standard];
}
