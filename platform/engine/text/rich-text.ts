import type { TextAlignment } from '../vocabulary.ts';

/**
 * Formatted text: paragraphs of runs, each run with one style. The records are immutable. Offsets count UTF-16 code
 * units, as in browsers, and each boundary between two paragraphs counts as one line feed.
 */
export interface RichText {
  /** At least one. */
  readonly paragraphs: readonly Paragraph[];
}

export interface Paragraph {
  /** If missing, the text is aligned to where its language begins. */
  readonly alignment?: TextAlignment;
  /** Set if the paragraph was begun on a page that reads from right to left. */
  readonly prefersRightToLeft?: boolean;
  /**
   * At least one. An empty run is the only one in its paragraph, and holds the style of the first character to be
   * typed.
   */
  readonly runs: readonly Run[];
}

export interface Run {
  readonly text: string;
  readonly look: TextLook;
}

export interface TextLook {
  /** A name in the host's font table. */
  readonly font: string;
  /** In whole slide units. In other programs a unit becomes half a point, so that texts keep their proportions. */
  readonly size: number;
  /** "#rrggbb", or "#rrggbbaa" if it isn't opaque. */
  readonly color: string;
  readonly isBold: boolean;
  readonly isItalics: boolean;
  readonly isUnderline: boolean;
  readonly isStrikethrough: boolean;
  /** Never together with `isSubscript`. */
  readonly isSuperscript: boolean;
  readonly isSubscript: boolean;
}

/** Maximum number of characters. A longer text would slow the board down for all users, and belongs into a document. */
export const maxTextLength = 50_000;

export const defaultTextLook: TextLook = Object.freeze({
  font: 'NotoSans',
  size: 32,
  color: '#000000',
  isBold: false,
  isItalics: false,
  isUnderline: false,
  isStrikethrough: false,
  isSuperscript: false,
  isSubscript: false,
});

/** Converts plain text. Every kind of line break starts a new paragraph. */
export function toRichText(text: string, look: TextLook = defaultTextLook): RichText {
  return { paragraphs: text.split(/\r\n|[\r\n\u2028\u2029]/).map((line) => ({ runs: [{ text: line, look }] })) };
}

export function toPlainText({ paragraphs }: RichText): string {
  return paragraphs.map(({ runs }) => runs.map(({ text }) => text).join('')).join('\n');
}

export function lengthOf({ paragraphs }: RichText): number {
  return paragraphs.reduce((sum, paragraph) => sum + lengthOfParagraph(paragraph), paragraphs.length - 1);
}

export function lengthOfParagraph({ runs }: Paragraph): number {
  return runs.reduce((sum, { text }) => sum + text.length, 0);
}

/** Whether a text has invisible characters that set the direction of everything up to their end. */
export function hasDirectionControls(text: string): boolean {
  return /[\u202a-\u202e\u2066-\u2069]/.test(text);
}

/** The text between two offsets. An empty result keeps the style at that position. */
export function slice(text: RichText, from: number, to: number): RichText {
  const paragraphs: Paragraph[] = [];
  let start = 0;
  for (const paragraph of text.paragraphs) {
    const end = start + lengthOfParagraph(paragraph);
    // Complete paragraphs stay the same objects, so that their cached layout remains valid.
    if (start >= from && end <= to) paragraphs.push(paragraph);
    else if (start <= to && end >= from) paragraphs.push(sliceParagraph(paragraph, from - start, to - start));
    start = end + 1;
  }
  return { paragraphs };
}

/** Concatenates texts. The last paragraph of each is merged with the first one of the next. */
function join(first: RichText, ...others: readonly RichText[]): RichText {
  const paragraphs = [...first.paragraphs];
  for (const { paragraphs: next } of others) {
    const last = paragraphs.pop()!;
    paragraphs.push({ ...last, runs: joinRuns([...last.runs, ...next[0]!.runs]) }, ...next.slice(1));
  }
  return { paragraphs };
}

/** Replaces a range of a text by another text. */
export function replace(text: RichText, from: number, to: number, insert: RichText): RichText {
  return join(slice(text, 0, from), insert, slice(text, to, lengthOf(text)));
}

/** Changes the style of all characters in a range. An empty range changes nothing, except in an empty text. */
export function withLook(text: RichText, from: number, to: number, look: Partial<TextLook>): RichText {
  if (from === to && lengthOf(text) > 0) return text;
  const { paragraphs } = slice(text, from, to);
  const changed = paragraphs.map(({ runs, ...paragraph }) => ({
    ...paragraph,
    runs: joinRuns(runs.map((run) => ({ ...run, look: { ...run.look, ...look } }))),
  }));
  // Joined with the rest of an empty text, the new style would get lost.
  return lengthOf(text) === 0 ? { paragraphs: changed } : replace(text, from, to, { paragraphs: changed });
}

/** Lets all paragraphs run from right to left as soon as one of their letters does. */
export function preferRightToLeft({ paragraphs }: RichText): RichText {
  return { paragraphs: paragraphs.map((paragraph) => ({ ...paragraph, prefersRightToLeft: true })) };
}

/** Aligns all paragraphs that a range touches. */
export function withAlignment(text: RichText, from: number, to: number, alignment: TextAlignment): RichText {
  let start = 0;
  const paragraphs = text.paragraphs.map((paragraph) => {
    const end = start + lengthOfParagraph(paragraph);
    const isTouched = start <= to && end >= from;
    start = end + 1;
    return isTouched ? { ...paragraph, alignment } : paragraph;
  });
  return { paragraphs };
}

/**
 * The style of a character typed at an offset: that of the character before it in its paragraph, or else of the one
 * after it.
 */
export function lookOfCharacter(text: RichText, offset: number): TextLook {
  const { paragraph, start } = paragraphAt(text, offset);
  let end = start;
  for (const { text: part, look } of paragraph.runs) {
    end += part.length;
    if (end >= offset) return look;
  }
  return paragraph.runs.at(-1)!.look;
}

export function paragraphAt({ paragraphs }: RichText, offset: number): { paragraph: Paragraph; start: number } {
  let start = 0;
  for (const paragraph of paragraphs) {
    const length = lengthOfParagraph(paragraph);
    if (offset <= start + length) return { paragraph, start };
    start += length + 1;
  }
  const paragraph = paragraphs.at(-1)!;
  return { paragraph, start: start - 1 - lengthOfParagraph(paragraph) };
}

export function isSameLook(one: TextLook, other: TextLook): boolean {
  return one === other || lookNames.every((name) => one[name] === other[name]);
}

const lookNames = Object.keys(defaultTextLook) as (keyof TextLook)[];

/** The part of a paragraph between two offsets. */
export function sliceParagraph({ runs, ...paragraph }: Paragraph, from: number, to: number): Paragraph {
  let start = 0;
  const pieces = runs.map(({ text, look }) => {
    const piece = text.slice(Math.max(0, from - start), Math.max(0, to - start));
    start += text.length;
    return { text: piece, look, end: start };
  });
  const filled = pieces.filter(({ text }) => text);
  if (filled.length > 0) return { ...paragraph, runs: filled.map(({ text, look }) => ({ text, look })) };
  const { look } = pieces.find(({ end }) => end >= from) ?? pieces.at(-1)!;
  return { ...paragraph, runs: [{ text: '', look }] };
}

/** Merges runs of the same style, and removes empty ones. If all are empty, the first one stays. */
export function joinRuns(runs: readonly Run[]): readonly Run[] {
  const joined: Run[] = [];
  for (const run of runs) {
    const last = joined.at(-1);
    if (run.text === '') continue;
    if (last && isSameLook(last.look, run.look)) joined[joined.length - 1] = { ...last, text: last.text + run.text };
    else joined.push(run);
  }
  return joined.length > 0 ? joined : runs.slice(0, 1);
}
