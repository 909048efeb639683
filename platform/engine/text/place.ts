import { TextAlignment } from '../vocabulary.ts';
import { fonts } from './fonts.ts';
import { fontOf, isSmall, lower, raise, smallScale } from './letters.ts';
import type { Paragraph, Run, TextLook } from './rich-text.ts';

/** What a reader takes for one character, as the browser has placed it in its paragraph. An empty paragraph has an empty one. */
export interface PlacedCharacter {
  readonly text: string;
  readonly run: Run;
  readonly start: number;
  readonly left: number;
  readonly right: number;
  readonly baseline: number;
  /** Of letters of full size there. */
  readonly top: number;
  readonly bottom: number;
}

/**
 * The browser rounds the heights of letters to whole pixels, so it lays the text out so many times as large.
 */
const magnification = 8;

const segmenter = new Intl.Segmenter(undefined, { granularity: 'grapheme' });

/** Lets the browser break a paragraph into lines, and reads from it where each character went. */
export function placeCharacters(paragraph: Paragraph, width: number, isRightToLeft: boolean): PlacedCharacter[] {
  const element = stage();
  element.dir = isRightToLeft ? 'rtl' : 'ltr';
  element.style.width = `${width * magnification}px`;
  element.style.textAlign = alignments[paragraph.alignment ?? -1] ?? 'start';
  const runs = paragraph.runs.map((run) => ({ run, ...makeElement(run) }));
  element.replaceChildren(...runs.map(({ root }) => root));
  const origin = element.getBoundingClientRect();
  const range = document.createRange();
  let start = 0;
  const placed = runs.flatMap(({ run, characters }) => {
    const { look } = run;
    const { ascent, descent } = heightsOf(look);
    const shift = (look.isSuperscript ? raise : look.isSubscript ? lower : 0) * look.size;
    const toBaseline = (isSmall(look) ? smallScale : 1) * ascent + shift;
    return characters.map(({ text, node, index }): PlacedCharacter => {
      range.setStart(node, index);
      range.setEnd(node, index + (text || emptyLine).length);
      const { left, right, top } = widest(range.getClientRects());
      const baseline = (top - origin.top) / magnification + toBaseline;
      const character = {
        text,
        run,
        start,
        left: (left - origin.left) / magnification,
        right: (right - origin.left) / magnification,
        baseline,
        top: baseline - ascent,
        bottom: baseline + descent,
      };
      start += text.length;
      return character;
    });
  });
  element.replaceChildren();
  return placed;
}

const alignments: Readonly<Record<number, string>> = {
  [TextAlignment.Left]: 'left',
  [TextAlignment.Center]: 'center',
  [TextAlignment.Right]: 'right',
  [TextAlignment.Justified]: 'justify',
};

/** Gives a line without any text its height. */
const emptyLine = '\u200b';

/** A character in the element: the text node that it is in, and where. */
interface Laid {
  readonly text: string;
  readonly node: Text;
  readonly index: number;
}

/** Small letters stand within a span of full size, so that the line is as high as with others. */
function makeElement({ text, look }: Run): { root: HTMLElement; characters: Laid[] } {
  const root = document.createElement('span');
  root.style.font = fontOf(look, magnification);
  let parent = root;
  if (isSmall(look)) {
    parent = document.createElement('span');
    const shift = look.isSuperscript ? raise : lower;
    parent.style.cssText = `position: relative; top: ${-shift / smallScale}em; font-size: ${smallScale}em`;
    root.append(parent);
  }
  const characters: Laid[] = [];
  let node: Text | undefined;
  for (const { segment } of segmenter.segment(text || emptyLine)) {
    // The browser finds places in short nodes much faster, and no letters are joined over a space.
    if (!node || node.length > longestNode || /\s$/.test(node.data)) {
      node = document.createTextNode('');
      parent.append(node);
    }
    characters.push({ text: text && segment, node, index: node.length });
    node.appendData(segment);
  }
  return { root, characters };
}

/** For scripts without spaces. */
const longestNode = 40;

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
