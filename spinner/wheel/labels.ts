import type { WheelSize } from './wheel-size.ts';

export interface Label {
  /** One line, or two for a long name. */
  lines: string[];
  fontSize: number;
}

/** Labels shrink together to fit the longest one, but at most to this share of their size. */
const MIN_SHARED_SCALE = 0.85;

/** Gap between a label and the hub in pixels. */
const GAP = 5;
/** Outer end of the labels, as a share of the radius, and their line height, as a share of the font size. */
export const LABEL_END = 0.87;
export const LINE_HEIGHT = 1.1;
/** Distance from the middle of a line to the top of its letters, as a share of the font size. */
const HALF_LETTER = 0.36;

/**
 * Fits the titles into their slices, between hub and rim. A title that is too long even at the minimum size is cut off.
 */
export function fitLabels(titles: readonly string[], size: WheelSize, measure: MeasureText): Label[] {
  const slice = sliceOf(size, titles.length);
  const layouts = titles.map((title) => layOut(title.trim(), size, slice, measure));
  const shared = Math.max(MIN_SHARED_SCALE * size.labelSize, Math.min(...layouts.map(({ fontSize }) => fontSize)));
  return layouts.map(({ lines, fontSize }) => ({ lines, fontSize: Math.min(shared, fontSize) }));
}

interface Slice {
  hub: number;
  end: number;
  /** How much half a slice widens with each pixel from the centre. */
  spread: number;
}

function sliceOf({ chartWidth, outerCircle }: WheelSize, count: number): Slice {
  const spread = count > 2 ? Math.tan(Math.PI / count) : Number.POSITIVE_INFINITY;
  return { hub: outerCircle + GAP, end: (LABEL_END * chartWidth) / 2, spread };
}

/** Uses one line if that needs little shrinking, otherwise one or two lines, whichever is larger. */
function layOut(text: string, { labelSize, minLabelSize }: WheelSize, slice: Slice, measure: MeasureText): Label {
  const enlarge = (...lines: string[]): Label => {
    const width = Math.max(...lines.map((line) => measure(line, 100))) / 100;
    const { hub, end, spread } = slice;
    // The label must clear the hub, and its inner end must fit where the slice is narrow.
    const largest = Math.min((end - hub) / width, end / (width + halfHeight(lines.length) / spread));
    return { lines, fontSize: Math.min(labelSize, largest) };
  };
  const inOneLine = enlarge(text);
  if (inOneLine.fontSize >= MIN_SHARED_SCALE * labelSize) return inOneLine;
  const words = wordsOf(text);
  const inTwo = words.slice(1).map((_, at) => enlarge(...parted(words, at + 1)));
  const best = [inOneLine, ...inTwo].reduce((best, next) => (next.fontSize > best.fontSize ? next : best));
  return best.fontSize >= minLabelSize ? best : cut(words, minLabelSize, slice, measure);
}

/** Fills the first line with whole words, and cuts the rest off where the second line ends. */
function cut(words: readonly string[], fontSize: number, slice: Slice, measure: MeasureText): Label {
  const room = (lines: number) => slice.end - Math.max(slice.hub, (halfHeight(lines) * fontSize) / slice.spread);
  const fits = (text: string, lines: number) => measure(text, fontSize) <= room(lines);
  const count = words.findIndex((_, at) => !fits(parted(words, at + 1)[0], 2));
  if (count < 1) return { lines: [beginning(words.join(''), (text) => fits(text, 1))], fontSize };
  const [first, rest] = parted(words, count);
  return { lines: [first, beginning(rest, (text) => fits(text, 2))], fontSize };
}

/** Words with the blank after them. A long double name may also break after its hyphen. */
function wordsOf(text: string): string[] {
  return text.replace(/\s+/g, ' ').split(/(?<=[ -])(?=[^ -])/);
}

function parted(words: readonly string[], at: number): [string, string] {
  return [words.slice(0, at).join('').trimEnd(), words.slice(at).join('')];
}

function beginning(text: string, fits: (text: string) => boolean): string {
  let shown = '';
  for (const character of text) {
    if (!fits(shown + character)) break;
    shown += character;
  }
  return shown.trimEnd();
}

function halfHeight(lines: number): number {
  return HALF_LETTER + ((lines - 1) * LINE_HEIGHT) / 2;
}

export type MeasureText = (text: string, fontSize: number) => number;

let context: CanvasRenderingContext2D | null | undefined;

/** Measures bold text, the widest that is used. Without a canvas it returns 0, so nothing is cut off. */
export const measureText: MeasureText = (text, fontSize) => {
  context ??= document.createElement('canvas').getContext('2d');
  if (!context) return 0;
  context.font = `700 ${fontSize}px "Noto Sans", "Noto Sans JP"`;
  return context.measureText(text).width;
};
