import type { TextAlignment } from '../vocabulary.ts';

/**
 * Formatted text: paragraphs of runs, each run with one look. The records are never changed, only replaced. Offsets count
 * UTF-16 code units, as the browser does, and each seam between two paragraphs counts as one line feed.
 */
export interface RichText {
  /** At least one. */
  readonly paragraphs: readonly Paragraph[];
}

export interface Paragraph {
  /** Without one, the text begins where its language does. */
  readonly alignment?: TextAlignment;
  /** At least one; an empty run is the only one of its paragraph, and says how the first character will look. */
  readonly runs: readonly Run[];
}

export interface Run {
  readonly text: string;
  readonly look: TextLook;
}

export interface TextLook {
  /** A name of the host's font table. */
  readonly font: string;
  /** In whole units of the slide. For other programs one is half a point, so that texts keep their proportions there. */
  readonly size: number;
  /** "#rrggbb", and two more digits unless it is opaque. */
  readonly color: string;
  readonly isBold: boolean;
  readonly isItalics: boolean;
  readonly isUnderline: boolean;
  readonly isStrikethrough: boolean;
  /** Never together with `isSubscript`. */
  readonly isSuperscript: boolean;
  readonly isSubscript: boolean;
}

/** Beyond this many characters a text belongs into a document, and would slow the board down for everybody. */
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

/** All line ends count as one line feed. */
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

/** The text from one offset to another. An empty piece keeps the look that stood there. */
export function slice(text: RichText, from: number, to: number): RichText {
  const paragraphs: Paragraph[] = [];
  let start = 0;
  for (const paragraph of text.paragraphs) {
    const end = start + lengthOfParagraph(paragraph);
    // Whole ones stay the same objects, and needn't be laid out again.
    if (start >= from && end <= to) paragraphs.push(paragraph);
    else if (start <= to && end >= from) paragraphs.push(sliceParagraph(paragraph, from - start, to - start));
    start = end + 1;
  }
  return { paragraphs };
}

/** Puts texts one after the other: the last paragraph of each goes on with the first one of the next. */
export function join(first: RichText, ...others: readonly RichText[]): RichText {
  const paragraphs = [...first.paragraphs];
  for (const { paragraphs: next } of others) {
    const last = paragraphs.pop()!;
    paragraphs.push({ ...last, runs: joinRuns([...last.runs, ...next[0]!.runs]) }, ...next.slice(1));
  }
  return { paragraphs };
}

/** The text with another one in the place of a range. */
export function replace(text: RichText, from: number, to: number, insert: RichText): RichText {
  return join(slice(text, 0, from), insert, slice(text, to, lengthOf(text)));
}

/** Gives every character of a range some other looks. An empty range changes nothing. */
export function withLook(text: RichText, from: number, to: number, look: Partial<TextLook>): RichText {
  if (from === to && lengthOf(text) > 0) return text;
  const { paragraphs } = slice(text, from, to);
  const changed = paragraphs.map(({ runs, ...paragraph }) => ({
    ...paragraph,
    runs: joinRuns(runs.map((run) => ({ ...run, look: { ...run.look, ...look } }))),
  }));
  return replace(text, from, to, { paragraphs: changed });
}

/** Aligns every paragraph that a range touches. */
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

/** How a character typed at an offset looks: like the one before it in its paragraph, else like the one after it. */
export function lookAt(text: RichText, offset: number): TextLook {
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

function sliceParagraph({ runs, ...paragraph }: Paragraph, from: number, to: number): Paragraph {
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

/** Runs that look the same become one. Of empty runs only the first stays, and only where nothing else is. */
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
