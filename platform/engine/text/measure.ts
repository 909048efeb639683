import { TextAlignment } from '../vocabulary.ts';
import { directionsOf, isRightToLeft } from './direction.ts';
import { familiesOf, fonts } from './fonts.ts';
import { lengthOfParagraph, type Paragraph, type Run, type TextLook } from './rich-text.ts';

/** One line of a paragraph. Offsets count from the paragraph's start, heights from the line's top. */
export interface MeasuredLine {
  readonly begin: number;
  readonly end: number;
  readonly height: number;
  readonly baseline: number;
  readonly isRightToLeft: boolean;
  /** Where the caret of an empty line stands. */
  readonly edge: number;
  readonly graphemes: readonly Grapheme[];
  readonly pieces: readonly Piece[];
}

/** What a reader takes for one character: the caret never stands within it. */
export interface Grapheme {
  readonly start: number;
  readonly end: number;
  readonly left: number;
  readonly right: number;
  readonly isRightToLeft: boolean;
}

/** A word, or what of it looks alike, or the space between two. It is drawn in one go. */
export interface Piece {
  readonly text: string;
  readonly look: TextLook;
  readonly left: number;
  readonly right: number;
  readonly isRightToLeft: boolean;
}

/** How much smaller raised and lowered letters are, and how far they stand from the baseline, in shares of the size. */
export const smallScale = 0.65;
export const raise = 0.34;
export const lower = -0.1;

/**
 * The browser rounds the heights of letters to whole pixels, so it lays the text out so many times as large.
 */
const magnification = 8;

interface Measured {
  width: number;
  fonts: number;
  lines: readonly MeasuredLine[];
}

const measured = new WeakMap<Paragraph, Measured>();

/** Lets the browser break a paragraph into lines, and reads from it where each character went. */
export function measureParagraph(paragraph: Paragraph, width: number): readonly MeasuredLine[] {
  const known = measured.get(paragraph);
  if (known?.width === width && known.fonts === fonts.generation) return known.lines;
  const lines = readLines(paragraph, width);
  measured.set(paragraph, { width, fonts: fonts.generation, lines });
  return lines;
}

/** A font for a canvas or a style. */
export function fontOf({ font, size, isBold, isItalics }: TextLook, scale = 1): string {
  return `${isItalics ? 'italic ' : ''}${isBold ? 700 : 400} ${size * scale}px ${familiesOf(font)}`;
}

const segmenter = new Intl.Segmenter(undefined, { granularity: 'grapheme' });

function readLines(paragraph: Paragraph, width: number): MeasuredLine[] {
  const text = paragraph.runs.map((run) => run.text).join('');
  const isParagraphRightToLeft = isRightToLeft(text);
  const element = stage();
  element.dir = isParagraphRightToLeft ? 'rtl' : 'ltr';
  element.style.width = `${width * magnification}px`;
  element.style.textAlign = alignments[paragraph.alignment ?? -1] ?? 'start';
  const nodes = paragraph.runs.map(makeNode);
  element.replaceChildren(...nodes.map(({ root }) => root));
  const origin = element.getBoundingClientRect();
  const range = document.createRange();
  let before = 0;
  const parts = nodes.flatMap(({ node, run }): Part[] => {
    const start = before;
    before += run.text.length;
    const { look } = run;
    const { ascent, descent } = heightsOf(look);
    const shift = (look.isSuperscript ? raise : look.isSubscript ? lower : 0) * look.size;
    const toBaseline = (isSmall(look) ? smallScale : 1) * ascent + shift;
    return [...segmenter.segment(run.text || emptyLine)].map(({ segment, index }) => {
      range.setStart(node, index);
      range.setEnd(node, index + segment.length);
      const { left, right, top } = widest(range.getClientRects());
      const baseline = (top - origin.top) / magnification + toBaseline;
      return {
        text: run.text ? segment : '',
        run,
        start: start + index,
        left: (left - origin.left) / magnification,
        right: (right - origin.left) / magnification,
        baseline,
        top: baseline - ascent,
        bottom: baseline + descent,
        isRightToLeft: isParagraphRightToLeft,
      };
    });
  });
  element.replaceChildren();
  const directions = directionsOf(
    parts.map((part) => part.text),
    isParagraphRightToLeft,
  );
  for (const [index, part] of parts.entries()) part.isRightToLeft = directions[index]!;
  return toLines(parts).map((line, index, lines) => {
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

/** One character as the browser has placed it. */
interface Part {
  text: string;
  run: Run;
  start: number;
  left: number;
  right: number;
  baseline: number;
  top: number;
  bottom: number;
  isRightToLeft: boolean;
}

/** A character begins a line where it stands below everything of the line before. */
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

/** Whether a character belongs to the same word, looks like the one before it and stands right beside it. */
function continues(last: Part, part: Part): boolean {
  const gap = part.isRightToLeft ? last.left - part.right : part.left - last.right;
  return (
    last.run === part.run &&
    last.isRightToLeft === part.isRightToLeft &&
    /\s/.test(last.text) === /\s/.test(part.text) &&
    Math.abs(gap) < 0.1 * part.run.look.size
  );
}

/** Lets letters that are drawn apart keep the form that they have beside each other. */
const joiner = '\u200d';

/** Whether letters that are joined in writing meet at an offset. */
function isJoined(text: string, offset: number): boolean {
  return endsJoined.test(text.slice(Math.max(0, offset - 8), offset)) && joining.test(text.slice(offset, offset + 2));
}

const joining = /^[\p{Script=Arabic}\p{Script=Syriac}\p{Script=Nko}\p{Script=Mongolian}\p{Script=Adlam}]/u;
const endsJoined = /[\p{Script=Arabic}\p{Script=Syriac}\p{Script=Nko}\p{Script=Mongolian}\p{Script=Adlam}]\p{M}*$/u;

const alignments: Readonly<Record<number, string>> = {
  [TextAlignment.Left]: 'left',
  [TextAlignment.Center]: 'center',
  [TextAlignment.Right]: 'right',
  [TextAlignment.Justified]: 'justify',
};

/** Gives a line without any text its height. */
const emptyLine = '\u200b';

/** Small letters stand within a span of full size, so that the line is as high as with others. */
function makeNode(run: Run): { root: HTMLElement; node: Text; run: Run } {
  const { look } = run;
  const node = document.createTextNode(run.text || emptyLine);
  const root = document.createElement('span');
  root.style.font = fontOf(look, magnification);
  if (isSmall(look)) {
    const small = document.createElement('span');
    const shift = look.isSuperscript ? raise : lower;
    small.style.cssText = `position: relative; top: ${-shift / smallScale}em; font-size: ${smallScale}em`;
    small.append(node);
    root.append(small);
  } else root.append(node);
  return { root, node, run };
}

export function isSmall({ isSuperscript, isSubscript }: TextLook): boolean {
  return isSuperscript || isSubscript;
}

let element: HTMLElement | undefined;

/** An element that nobody sees and no style of the page reaches. */
function stage(): HTMLElement {
  if (element?.isConnected) return element;
  const host = document.createElement('div');
  host.style.cssText =
    'all: initial; position: fixed; top: 0; left: 0; width: 0; height: 0; contain: strict; visibility: hidden';
  host.setAttribute('aria-hidden', 'true');
  element = document.createElement('div');
  element.style.cssText =
    'font-size: 0; white-space: pre-wrap; overflow-wrap: anywhere; tab-size: 4; text-rendering: geometricPrecision';
  host.attachShadow({ mode: 'open' }).append(element);
  document.body.append(host);
  return element;
}

const heights = new Map<string, { ascent: number; descent: number }>();
let meter: CanvasRenderingContext2D | undefined;

/** How far the letters of a look reach over and under the baseline. */
function heightsOf(look: TextLook): { ascent: number; descent: number } {
  const font = fontOf({ ...look, size: 100 });
  const key = `${fonts.generation} ${font}`;
  const known = heights.get(key);
  if (known) return scaled(known, look.size / 100);
  meter ??= document.createElement('canvas').getContext('2d')!;
  meter.font = font;
  const { fontBoundingBoxAscent: ascent, fontBoundingBoxDescent: descent } = meter.measureText('');
  heights.set(key, { ascent, descent });
  return scaled({ ascent, descent }, look.size / 100);
}

function scaled({ ascent, descent }: { ascent: number; descent: number }, by: number) {
  return { ascent: ascent * by, descent: descent * by };
}

/** At the end of a line the browser may tell an empty box there and the true one on the next. */
function widest(rectangles: DOMRectList): DOMRect {
  return [...rectangles].reduce((widest, each) => (each.width > widest.width ? each : widest), rectangles[0]!);
}
