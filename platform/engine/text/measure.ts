import { directionsOf, isRightToLeft } from './direction.ts';
import { fonts } from './fonts.ts';
import { type PlacedCharacter, placeCharacters } from './place.ts';
import { lengthOfParagraph, type Paragraph, type TextLook } from './rich-text.ts';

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
export interface Grapheme {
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

const measured = new WeakMap<Paragraph, Measured>();

/** Lets the browser wrap a paragraph, and measures the resulting lines. `tab` is the distance of tab stops. Cached. */
export function measureParagraph(paragraph: Paragraph, width: number, tab: number): readonly MeasuredLine[] {
  const known = measured.get(paragraph);
  if (known?.width === width && known.tab === tab && known.fonts === fonts.generation) return known.lines;
  const lines = readLines(paragraph, width, tab);
  measured.set(paragraph, { width, tab, fonts: fonts.generation, lines });
  return lines;
}

function readLines(paragraph: Paragraph, width: number, tab: number): MeasuredLine[] {
  const text = paragraph.runs.map((run) => run.text).join('');
  const isParagraphRightToLeft = isRightToLeft(paragraph);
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
