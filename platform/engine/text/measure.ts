import { directionsOf, isOnlyLeftToRight, isRightToLeft } from './direction.ts';
import { fonts } from './fonts.ts';
import { type PlacedCharacter, placeCharacters } from './place.ts';
import { lengthOfParagraph, type Paragraph, sliceParagraph, type TextLook } from './rich-text.ts';

/** A line of a paragraph. Offsets are relative to the paragraph's start, heights to the line's top. */
export interface MeasuredLine {
  readonly begin: number;
  readonly end: number;
  readonly height: number;
  readonly baseline: number;
  readonly isRightToLeft: boolean;
  /** Position of the caret if the line is empty. */
  readonly edge: number;
  readonly graphemes: readonly Grapheme[];
  readonly pieces: readonly Piece[];
}

/** A character as readers see it. The caret never stands within one. */
interface Grapheme {
  readonly start: number;
  readonly end: number;
  readonly left: number;
  readonly right: number;
  readonly isRightToLeft: boolean;
}

/** Text that is drawn at once: a word, a part of one in the same style, or the space between words. */
export interface Piece {
  readonly text: string;
  readonly look: TextLook;
  readonly left: number;
  readonly right: number;
  readonly isRightToLeft: boolean;
}

interface Measured {
  width: number;
  tab: number;
  fonts: number;
  lines: readonly MeasuredLine[];
}

/** A paragraph with the distance of its tab stops, wrapped at a width. */
export interface Wrapped {
  readonly paragraph: Paragraph;
  readonly width: number;
  readonly tab: number;
}

const measured = new WeakMap<Paragraph, Measured>();

/** Number of letters measured at once. For longer stretches, browsers take more time for each letter. */
const stretchLength = 500;

/** Lets the browser wrap a paragraph, and measures the resulting lines. Cached. */
export function measureParagraph(wrapped: Wrapped): readonly MeasuredLine[] {
  const measuring = measureInSteps(wrapped);
  let step = measuring.next();
  while (!step.done) step = measuring.next();
  return step.value;
}

/** The same in short steps, between which the page can do something else. */
export function* measureInSteps(wrapped: Wrapped): Generator<void, readonly MeasuredLine[]> {
  const known = knownLines(wrapped);
  if (known) return known;
  const { paragraph, width, tab } = wrapped;
  const generation = fonts.generation;
  const lines = yield* readLines(wrapped);
  measured.set(paragraph, { width, tab, fonts: generation, lines });
  return lines;
}

/** The lines of a paragraph if it has been measured with the present fonts. */
export function knownLines({ paragraph, width, tab }: Wrapped): readonly MeasuredLine[] | undefined {
  const known = measured.get(paragraph);
  return known?.width === width && known.tab === tab && known.fonts === fonts.generation ? known.lines : undefined;
}

/** Measures a long paragraph in stretches. Each begins with a line of the one before it, so all lines stay the same. */
function* readLines({ paragraph, width, tab }: Wrapped): Generator<void, MeasuredLine[]> {
  const length = lengthOfParagraph(paragraph);
  const isParagraphRightToLeft = isRightToLeft(paragraph);
  const lines: MeasuredLine[] = [];
  let start = 0;
  // In a text of both directions, the order of the words in a line can depend on all lines before it.
  let reach = isOnlyLeftToRight(textOf(paragraph)) ? stretchLength : length;
  while (true) {
    const isLast = start + reach >= length;
    const stretch =
      start === 0 && isLast ? paragraph : sliceParagraph(paragraph, start, Math.min(start + reach, length));
    const read = readStretch(stretch, width, tab, isParagraphRightToLeft);
    // The last lines may wrap elsewhere when more follows.
    const next = isLast ? read.length : read.slice(0, -1).findLastIndex((line) => isIndependent(line, stretch));
    for (const line of read.slice(0, Math.max(next, 0))) lines.push(start === 0 ? line : moved(line, start));
    if (isLast) return lines;
    // Very long lines, or those without letters, need a longer stretch.
    if (next > 0) start += read[next]!.begin;
    reach = next > 0 ? stretchLength : 2 * reach;
    yield;
  }
}

/** Whether a line from left to right looks the same without those before it: it begins with a letter, and not within a word. */
function isIndependent({ begin, pieces }: MeasuredLine, paragraph: Paragraph): boolean {
  return begin > 0 && /^\p{L}/u.test(pieces[0]?.text ?? '') && !isJoined(textOf(paragraph), begin);
}

function moved({ begin, end, graphemes, ...line }: MeasuredLine, by: number): MeasuredLine {
  return {
    ...line,
    begin: begin + by,
    end: end + by,
    graphemes: graphemes.map((grapheme) => ({ ...grapheme, start: grapheme.start + by, end: grapheme.end + by })),
  };
}

function readStretch(
  paragraph: Paragraph,
  width: number,
  tab: number,
  isParagraphRightToLeft: boolean,
): MeasuredLine[] {
  const text = textOf(paragraph);
  const parts = placeCharacters(paragraph, width, tab, isParagraphRightToLeft);
  const directions = directionsOf(
    parts.map((part) => part.text),
    isParagraphRightToLeft,
  );
  const directed = parts.map((part, index) => ({ ...part, isRightToLeft: directions[index]! }));
  return toLines(directed).map((line, index, lines) => {
    const top = Math.min(...line.map((part) => part.top));
    const bottom = Math.max(...line.map((part) => part.bottom));
    const graphemes = line
      .filter((part) => part.text)
      .map(({ start, text: { length }, left, right, isRightToLeft }) => {
        return { start, end: start + length, left, right, isRightToLeft };
      });
    return {
      begin: line[0]!.start,
      end: lines[index + 1]?.[0]?.start ?? lengthOfParagraph(paragraph),
      height: bottom - top,
      baseline: line[0]!.baseline - top,
      isRightToLeft: isParagraphRightToLeft,
      edge: line[0]!.left,
      graphemes,
      pieces: toPieces(line, text),
    };
  });
}

function textOf({ runs }: Paragraph): string {
  return runs.map((run) => run.text).join('');
}

interface Part extends PlacedCharacter {
  readonly isRightToLeft: boolean;
}

/** Groups characters into lines. A new line begins at a character that is below all of the previous line. */
function toLines(parts: readonly Part[]): Part[][] {
  const lines: Part[][] = [];
  let bottom = Number.NEGATIVE_INFINITY;
  for (const part of parts) {
    if (part.baseline > bottom) lines.push([part]);
    else lines.at(-1)!.push(part);
    bottom = Math.max(bottom, part.bottom);
  }
  return lines;
}

function toPieces(line: readonly Part[], paragraph: string): Piece[] {
  const groups: Part[][] = [];
  for (const part of line) {
    const last = groups.at(-1)?.at(-1);
    if (last && continues(last, part)) groups.at(-1)!.push(part);
    else groups.push([part]);
  }
  return groups.map((parts) => {
    const first = parts[0]!;
    const last = parts.at(-1)!;
    const text = parts.map((part) => part.text).join('');
    const end = last.start + last.text.length;
    return {
      text: `${isJoined(paragraph, first.start) ? joiner : ''}${text}${isJoined(paragraph, end) ? joiner : ''}`,
      look: first.run.look,
      left: Math.min(first.left, last.left),
      right: Math.max(first.right, last.right),
      isRightToLeft: first.isRightToLeft,
    };
  });
}

/** Whether a character can be drawn together with the one before it: same word, same style, and no gap. */
function continues(last: Part, part: Part): boolean {
  const gap = part.isRightToLeft ? last.left - part.right : part.left - last.right;
  return (
    last.run === part.run &&
    last.isRightToLeft === part.isRightToLeft &&
    /\s/.test(last.text) === /\s/.test(part.text) &&
    Math.abs(gap) < 0.1 * part.run.look.size
  );
}

/** Makes letters that are drawn separately keep their joined forms. */
const joiner = '\u200d';

/** Whether the letters on both sides of an offset are joined in writing. */
function isJoined(text: string, offset: number): boolean {
  return endsJoined.test(text.slice(Math.max(0, offset - 8), offset)) && joining.test(text.slice(offset, offset + 2));
}

const joining = /^[\p{Script=Arabic}\p{Script=Syriac}\p{Script=Nko}\p{Script=Mongolian}\p{Script=Adlam}]/u;
const endsJoined = /[\p{Script=Arabic}\p{Script=Syriac}\p{Script=Nko}\p{Script=Mongolian}\p{Script=Adlam}]\p{M}*$/u;
