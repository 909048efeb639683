import type { WheelSize } from './wheel-size.ts';

export interface Label {
  /** One, or two if the name is long: from the hub to the rim, one below the other. */
  lines: string[];
  fontSize: number;
}

/** To which part of their size all labels shrink together for the longest one. */
const SMALLEST_SHARED = 0.85;

/** What stays free between a label and the hub, in pixels. */
const GAP = 5;
/** Labels end here, as parts of the radius and of the font size. */
export const LABEL_END = 0.87;
export const LINE_HEIGHT = 1.1;
/** From the middle of a line to the top of its letters. */
const HALF_LETTER = 0.36;

/** Fits the titles into their slices, between hub and rim. One that is too long even in small letters loses its end. */
export function fitLabels(titles: readonly string[], size: WheelSize, measure: MeasureText): Label[] {
  const slice = sliceOf(size, titles.length);
  const layouts = titles.map((title) => layOut(title.trim(), size, slice, measure));
  const shared = Math.max(SMALLEST_SHARED * size.labelSize, Math.min(...layouts.map(({ fontSize }) => fontSize)));
  return layouts.map(({ lines, fontSize }) => ({ lines, fontSize: Math.min(shared, fontSize) }));
}

interface Slice {
  hub: number;
  end: number;
  /** How much half a slice widens with each pixel from the middle. */
  spread: number;
}

function sliceOf({ chartWidth, outerCircle }: WheelSize, count: number): Slice {
  const spread = count > 2 ? Math.tan(Math.PI / count) : Number.POSITIVE_INFINITY;
  return { hub: outerCircle + GAP, end: (LABEL_END * chartWidth) / 2, spread };
}

/** In one line if it stays nearly as large as it should be, else in whichever way is larger. */
function layOut(text: string, { labelSize, smallestLabel }: WheelSize, slice: Slice, measure: MeasureText): Label {
  const enlarge = (...lines: string[]): Label => {
    const width = Math.max(...lines.map((line) => measure(line, 100))) / 100;
    const { hub, end, spread } = slice;
    // The inner end stands clear of the hub, and where the slice is as wide as the lines are high.
    const largest = Math.min((end - hub) / width, end / (width + halfHeight(lines.length) / spread));
    return { lines, fontSize: Math.min(labelSize, largest) };
  };
  const inOneLine = enlarge(text);
  if (inOneLine.fontSize >= SMALLEST_SHARED * labelSize) return inOneLine;
  const words = text.split(/\s+/);
  const inTwo = words.slice(1).map((_, at) => enlarge(...parted(words, at + 1)));
  const best = [inOneLine, ...inTwo].reduce((best, next) => (next.fontSize > best.fontSize ? next : best));
  return best.fontSize >= smallestLabel ? best : cut(words, smallestLabel, slice, measure);
}

/** As many words as fit into the first line, and as many letters as fit into the rest. */
function cut(words: readonly string[], fontSize: number, slice: Slice, measure: MeasureText): Label {
  const room = (lines: number) => slice.end - Math.max(slice.hub, (halfHeight(lines) * fontSize) / slice.spread);
  const fits = (text: string, lines: number) => measure(text, fontSize) <= room(lines);
  const count = words.findIndex((_, at) => !fits(parted(words, at + 1)[0], 2));
  if (count < 1) return { lines: [beginning(words.join(' '), (text) => fits(text, 1))], fontSize };
  const [first, rest] = parted(words, count);
  return { lines: [first, beginning(rest, (text) => fits(text, 2))], fontSize };
}

function parted(words: readonly string[], at: number): [string, string] {
  return [words.slice(0, at).join(' '), words.slice(at).join(' ')];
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

/** In bold letters, which are the widest that a result has. Without a canvas nothing is known to be too long. */
export const measureText: MeasureText = (text, fontSize) => {
  context ??= document.createElement('canvas').getContext('2d');
  if (!context) return 0;
  context.font = `700 ${fontSize}px "Noto Sans", "Noto Sans JP"`;
  return context.measureText(text).width;
};
