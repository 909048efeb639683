/*
 * Turns RTF into paragraphs of runs in a single pass. A loop splits the input into control words,
 * bytes, symbols, braces and plain text, and each piece either changes the state of the current
 * group or adds characters. Characters go through `#text`, which sends them to the font table, the
 * color table or the current paragraph, depending on the group's destination. An opening brace
 * saves the state and a closing one restores it. Fonts and colors are looked up when a word refers
 * to them, so their tables have to come before the text that uses them.
 */
import { colorToHex } from '../color.ts';
import { TextAlignment } from '../vocabulary.ts';
import {
  defaultTextLook,
  joinRuns,
  maxTextLength,
  type Paragraph,
  type RichText,
  type Run,
  type TextLook,
} from './rich-text.ts';

/** Maximum length of an RTF text. It is this large because pasted text may contain pictures. */
const maxRtfLength = 30_000_000;
/**
 * Maximum number of groups open at once. One more opening brace makes the whole text unreadable,
 * and the result is undefined.
 */
const maxDepth = 1_000;

/** Reads text and styles from RTF by any program. Returns undefined if it isn't RTF. */
export function readRtf(rtf: string): RichText | undefined {
  if (rtf.length > maxRtfLength || !/^\s*\{\\rtf/.test(rtf)) return undefined;
  return new RtfReader(rtf).read();
}

/** What the text of a group is: part of the document, part of one of its tables, or ignored. */
type Destination = 'text' | 'fonts' | 'colors' | 'none';

/** State of a group. Nested groups inherit it, and their changes end with them. */
interface Group {
  destination: Destination;
  /**
   * Replaced as a whole and never changed in place, so nested groups can share the object and
   * `#text` can compare it by identity.
   */
  look: TextLook;
  /** True for hidden text. */
  isHidden: boolean;
  /** Number of the current font, which decides the encoding of bytes. */
  font: number;
  /** Number of fallback characters after each Unicode character. */
  substitutes: number;
}

/**
 * An entry of the font table. The name is empty until its text is read, and without an encoding
 * the document's own applies.
 */
interface Font {
  name: string;
  encoding: string | undefined;
}

/**
 * Words that decide what their group contains. A Map has no inherited keys, so a word like
 * "constructor" finds nothing here.
 */
const destinations: ReadonlyMap<string, Destination> = new Map([
  ['fonttbl', 'fonts'],
  ['colortbl', 'colors'],
  ...['stylesheet', 'info', 'pict', 'nonshppict', 'footnote', 'filetbl', 'xe', 'tc'].map(ignored),
  ...['header', 'headerl', 'headerr', 'headerf', 'footer', 'footerl', 'footerr', 'footerf'].map(ignored),
]);

/**
 * Words that stand for one character. The end of a table cell becomes a tab, and `#format` ends
 * the paragraph at the end of a row.
 */
const characters: ReadonlyMap<string, string> = new Map([
  ['tab', '\t'],
  ['cell', '\t'],
  ['emdash', '\u2014'],
  ['endash', '\u2013'],
  ['emspace', '\u2003'],
  ['enspace', '\u2002'],
  ['bullet', '\u2022'],
  ['lquote', '\u2018'],
  ['rquote', '\u2019'],
  ['ldblquote', '\u201c'],
  ['rdblquote', '\u201d'],
  ['zwj', '\u200d'],
  ['zwnj', '\u200c'],
  ['ltrmark', '\u200e'],
  ['rtlmark', '\u200f'],
]);

const alignments: ReadonlyMap<string, TextAlignment> = new Map([
  ['ql', TextAlignment.Left],
  ['qc', TextAlignment.Center],
  ['qr', TextAlignment.Right],
  ['qj', TextAlignment.Justified],
]);

/**
 * Styles that a word turns on, and the same word with 0 turns off. Superscript and subscript
 * exclude each other, so `#format` handles them itself.
 */
const styles: ReadonlyMap<string, keyof TextLook> = new Map([
  ['b', 'isBold'],
  ['i', 'isItalics'],
  ['ul', 'isUnderline'],
  ['strike', 'isStrikethrough'],
]);

/** The encoding of each character set that a font may have. */
const charsets: ReadonlyMap<number, string> = new Map([
  [77, 'macintosh'],
  [128, 'shift_jis'],
  [129, 'euc-kr'],
  [134, 'gbk'],
  [136, 'big5'],
  [161, 'windows-1253'],
  [162, 'windows-1254'],
  [163, 'windows-1258'],
  [177, 'windows-1255'],
  [178, 'windows-1256'],
  [186, 'windows-1257'],
  [204, 'windows-1251'],
  [222, 'windows-874'],
  [238, 'windows-1250'],
]);

/**
 * Reads one text once: the fields collect its results and aren't reset.
 */
class RtfReader {
  readonly #rtf: string;
  readonly #paragraphs: Paragraph[] = [];
  readonly #groups: Group[] = [];
  readonly #fonts = new Map<number, Font>();
  /**
   * The index is the number after `\cf`. An entry without components is undefined and means the
   * default color, usually the first one.
   */
  readonly #colors: (string | undefined)[] = [];
  #group: Group = {
    destination: 'text',
    look: defaultTextLook,
    isHidden: false,
    font: 0,
    substitutes: 1,
  };
  #runs: Run[] = [];
  /** Format of the current paragraph. */
  #paragraph: Omit<Paragraph, 'runs'> = {};
  #encoding = 'windows-1252';
  #defaultFont = 0;
  /** Bytes of a character that isn't complete yet, in the document's encoding. */
  #bytes: number[] = [];
  #toSkip = 0;
  /**
   * Characters kept so far, plus one for each paragraph that has ended.
   */
  #length = 0;
  #color = { red: 0, green: 0, blue: 0, alpha: 255 };
  #hasColor = false;

  constructor(rtf: string) {
    this.#rtf = rtf;
  }

  read(): RichText | undefined {
    // A word takes one following space with it. An incomplete byte such as `\'e` matches as the
    // symbol `'`, which is ignored, so the "e" remains as text. The expression is sticky, so a
    // lone backslash at the very end matches nothing and ends the loop.
    const token = /\\([a-z]+)(-?\d{1,10})? ?|\\'([\da-f]{2})|\\([^a-z])|([{}])|([^\\{}\r\n]+)|[\r\n]+/giy;
    for (let match = token.exec(this.#rtf); match; match = token.exec(this.#rtf)) {
      const [, word, parameter, byte, symbol, brace, text] = match;
      // Bytes in a row are decoded together, since a character may consist of two. This has to
      // happen before the token changes the font or the group.
      if (!byte) this.#flush();
      if (brace === '{') {
        if (this.#groups.length === maxDepth) return undefined;
        this.#groups.push(this.#group);
        this.#group = { ...this.#group };
      } else if (brace === '}') {
        const outer = this.#groups.pop();
        // The outermost group is closed, so whatever follows isn't part of the document.
        if (!outer || this.#groups.length === 0) break;
        this.#group = outer;
        // Fallback characters don't reach beyond the end of their group.
        this.#toSkip = 0;
      } else if (word === 'bin') token.lastIndex += Math.max(0, Number(parameter ?? 0));
      else if (word) this.#word(word, parameter === undefined ? undefined : Number(parameter));
      else if (byte) this.#byte(Number.parseInt(byte, 16));
      else if (symbol) this.#symbol(symbol);
      else if (text) this.#text(text);
    }
    this.#flush();
    // The last line break only ends the last paragraph.
    if (this.#runs.length > 0 || this.#paragraphs.length === 0) this.#endParagraph();
    return { paragraphs: this.#paragraphs };
  }

  #word(word: string, parameter: number | undefined): void {
    const group = this.#group;
    const destination = destinations.get(word);
    const character = characters.get(word);
    // Tables within an ignored group stay ignored.
    if (destination) group.destination = group.destination === 'none' ? 'none' : destination;
    else if (group.destination === 'fonts') this.#fontWord(word, parameter);
    else if (group.destination === 'colors') {
      if (word === 'red' || word === 'green' || word === 'blue') {
        this.#color[word] = Math.min(255, Math.max(0, parameter ?? 0));
        this.#hasColor = true;
      }
    } else if (character) this.#text(character);
    else if (word === 'u') {
      // Numbers above 32767 are written as negative ones: -10180 becomes 55356, the first half of
      // an emoji. The character is added before `#toSkip` is set, or it would be dropped as its
      // own fallback.
      this.#text(String.fromCharCode((parameter ?? 0) & 0xffff));
      this.#toSkip = group.substitutes;
    } else if (word === 'uc') group.substitutes = Math.min(16, Math.max(0, parameter ?? 1));
    else if (word === 'ansicpg') this.#encoding = encodingOf(parameter ?? 1252);
    else if (word === 'deff') this.#defaultFont = parameter ?? 0;
    else if (group.destination === 'text') this.#format(word, parameter);
  }

  #fontWord(word: string, parameter = 0): void {
    const { font } = this.#group;
    if (word === 'f') {
      this.#group.font = parameter;
      this.#fonts.set(parameter, { name: '', encoding: undefined });
    } else if (word === 'fcharset') {
      const known = this.#fonts.get(font);
      // Unlisted character sets give undefined, and `#flush` then uses the document's encoding.
      if (known) known.encoding = charsets.get(parameter);
    }
  }

  #format(word: string, parameter: number | undefined): void {
    // A word without a number turns its style on: `\b` and `\b1` do, `\b0` doesn't.
    const isOn = parameter !== 0;
    const alignment = alignments.get(word);
    const style = styles.get(word);
    if (word === 'par' || word === 'line' || word === 'row' || word === 'sect' || word === 'page') this.#endParagraph();
    else if (alignment !== undefined) this.#paragraph = { ...this.#paragraph, alignment };
    else if (word === 'pard') this.#paragraph = {};
    else if (word === 'rtlpar' || word === 'rtlpreferred') this.#preferRightToLeft(isOn);
    else if (word === 'ltrpar') this.#preferRightToLeft(false);
    else if (style) this.#look({ [style]: isOn });
    else if (word === 'super') this.#look({ isSuperscript: isOn, isSubscript: false });
    else if (word === 'sub') this.#look({ isSubscript: isOn, isSuperscript: false });
    else if (word === 'nosupersub') this.#look({ isSuperscript: false, isSubscript: false });
    else if (word === 'ulnone') this.#look({ isUnderline: false });
    else if (word === 'v') this.#group.isHidden = isOn;
    else if (word === 'fs') this.#look({ size: Math.min(1_000, Math.max(1, parameter ?? 24)) });
    else if (word === 'cf') this.#look({ color: this.#colors[parameter ?? 0] ?? defaultTextLook.color });
    else if (word === 'cfalpha') {
      // `\cf` replaces the color including its opacity, so this word has to follow it. With
      // "#eb5f61", an alpha of 128 gives "#eb5f6180", and 255 leaves six digits.
      const alpha = Math.min(255, Math.max(0, parameter ?? 255));
      const color = this.#group.look.color.slice(0, 7);
      this.#look({ color: alpha === 255 ? color : `${color}${alpha.toString(16).padStart(2, '0')}` });
    } else if (word === 'f') this.#setFont(parameter ?? this.#defaultFont);
    else if (word === 'plain') {
      this.#group.look = defaultTextLook;
      this.#group.isHidden = false;
      // Also resets the font number, which decides how the next bytes are decoded.
      this.#setFont(this.#defaultFont);
    }
  }

  /**
   * Removes the property instead of setting it to false. `writeRtf` may write
   * `\rtlpar\rtlpreferred0`, where the second word takes back what the first one has set.
   */
  #preferRightToLeft(isPreferred: boolean): void {
    const { prefersRightToLeft: _, ...paragraph } = this.#paragraph;
    this.#paragraph = isPreferred ? { ...paragraph, prefersRightToLeft: true } : paragraph;
  }

  #look(look: Partial<TextLook>): void {
    this.#group.look = { ...this.#group.look, ...look };
  }

  #setFont(font: number): void {
    this.#group.font = font;
    const name = this.#fonts.get(font)?.name;
    // A font missing from the table leaves the previous name in place.
    if (name) this.#look({ font: name });
  }

  #symbol(symbol: string): void {
    // Marks a group that readers may skip. It is ignored to its end, even if a known word follows.
    if (symbol === '*') this.#group.destination = 'none';
    else if (symbol === '~') this.#text('\u00a0');
    else if (symbol === '_') this.#text('\u2011');
    else if (symbol === '-') this.#text('\u00ad');
    else if (symbol === '\n' || symbol === '\r') this.#format('par', undefined);
    else if (/[\\{}]/.test(symbol)) this.#text(symbol);
  }

  #byte(byte: number): void {
    if (this.#toSkip > 0) this.#toSkip--;
    else this.#bytes.push(byte);
  }

  #flush(): void {
    if (this.#bytes.length === 0) return;
    const bytes = new Uint8Array(this.#bytes);
    this.#bytes = [];
    this.#text(new TextDecoder(this.#fonts.get(this.#group.font)?.encoding ?? this.#encoding).decode(bytes));
  }

  #text(read: string): void {
    const skipped = Math.min(this.#toSkip, read.length);
    this.#toSkip -= skipped;
    const text = skipped > 0 ? read.slice(skipped) : read;
    const { destination, font, isHidden, look } = this.#group;
    if (destination === 'fonts') this.#readFontName(font, text);
    else if (destination === 'colors') this.#readColorEnds(text);
    else if (destination === 'text' && !isHidden && text && this.#length < maxTextLength) {
      const last = this.#runs.at(-1);
      // With 49,990 characters read, a piece of 20 is cut to 10.
      const kept = text.slice(0, maxTextLength - this.#length);
      this.#length += kept.length;
      // Comparing identity is enough here, as `joinRuns` later merges runs whose styles are merely
      // equal.
      if (last?.look === look) this.#runs[this.#runs.length - 1] = { look, text: last.text + kept };
      else this.#runs.push({ look, text: kept });
    }
  }

  #readFontName(font: number, text: string): void {
    const known = this.#fonts.get(font);
    if (!known) return;
    const [name = ''] = text.split(';');
    // The name may arrive in several pieces, and a semicolon ends it.
    known.name = (known.name + name).trim().slice(0, 100);
  }

  #readColorEnds(text: string): void {
    // Each semicolon completes one entry, so `;\red255\green0\blue0;` gives undefined and then
    // red.
    for (const _end of text.matchAll(/;/g)) {
      this.#colors.push(this.#hasColor ? colorToHex(this.#color) : undefined);
      this.#color = { red: 0, green: 0, blue: 0, alpha: 255 };
      this.#hasColor = false;
    }
  }

  #endParagraph(): void {
    // The empty run gives an empty paragraph the current style. If there is other text, `joinRuns`
    // removes it.
    const runs = joinRuns([...this.#runs, { text: '', look: this.#group.look }]);
    // The format isn't reset, so it also applies to the next paragraphs until `\pard`.
    this.#paragraphs.push({ ...this.#paragraph, runs });
    this.#runs = [];
    this.#length++;
  }
}

/**
 * A function declaration, because `destinations` calls it while the module loads.
 */
function ignored(word: string): [string, Destination] {
  return [word, 'none'];
}

/**
 * Unknown code pages fall back to windows-1252, because TextDecoder throws on a name it doesn't
 * know. So 936 gives "gbk", 1251 "windows-1251" and 437 "windows-1252".
 */
function encodingOf(codePage: number): string {
  const asian: Readonly<Record<number, string>> = { 932: 'shift_jis', 936: 'gbk', 949: 'euc-kr', 950: 'big5' };
  const isKnown = codePage === 874 || (codePage >= 1250 && codePage <= 1258);
  return asian[codePage] ?? `windows-${isKnown ? codePage : 1252}`;
}
