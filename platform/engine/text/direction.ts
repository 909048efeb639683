import { TextAlignment } from '../vocabulary.ts';
import { hasDirectionControls, type Paragraph } from './rich-text.ts';

/**
 * Whether a paragraph runs from right to left. Its first letter decides, as in browsers. With `prefersRightToLeft`, any
 * letter does, so that an Arabic sentence may begin with a Latin word. Not in a paragraph that is aligned to the left:
 * that is how a teacher on an Arabic page writes an English sentence with an Arabic word in it.
 */
export function isRightToLeft({ runs, prefersRightToLeft, alignment }: Paragraph): boolean {
  const text = runs.map((run) => run.text).join('');
  const isAnyDeciding = prefersRightToLeft && alignment !== TextAlignment.Left;
  // A paragraph may have thousands of letters, and is read with every key press.
  const deciding = text.match(isAnyDeciding ? /[\p{L}\u200e\u200f]/gu : /[\p{L}\u200e\u200f]/u) ?? [];
  return deciding.some((letter) => rightToLeft.test(letter));
}

/** Whether all of a text runs from left to right. */
export function isOnlyLeftToRight(text: string): boolean {
  return !rightToLeft.test(text) && !hasDirectionControls(text);
}

export function isPageRightToLeft(): boolean {
  return document.documentElement?.dir === 'rtl';
}

/**
 * The direction of each part of a paragraph, true for right to left. Letters have their own direction, numbers run from
 * left to right, both brackets of a pair have the same one, and anything between two parts of the same direction follows
 * them. The browser positions the parts by the same rules.
 */
export function directionsOf(parts: readonly string[], isParagraphRightToLeft: boolean): boolean[] {
  const seen = seenDirections(parts, isParagraphRightToLeft);
  for (const [open, close] of bracketPairs(parts)) {
    const inside = seen.slice(open, close).filter((direction) => direction !== undefined);
    if (inside.length === 0) continue;
    let last = open - 1;
    while (last >= 0 && seen[last] === undefined) last--;
    const before = seen[last] ?? isParagraphRightToLeft;
    const isRightToLeft = inside.includes(isParagraphRightToLeft) ? isParagraphRightToLeft : before;
    seen[open] = isRightToLeft;
    seen[close] = isRightToLeft;
  }
  const directions: boolean[] = [];
  let before = isParagraphRightToLeft;
  let neutral = 0;
  const settle = (after: boolean, until: number) => {
    for (; neutral < until; neutral++) directions[neutral] = before === after ? after : isParagraphRightToLeft;
  };
  for (const [index, direction] of seen.entries()) {
    if (direction === undefined) continue;
    settle(direction, index);
    directions[index] = direction && !number.test(parts[index]!);
    before = direction;
    neutral = index + 1;
  }
  settle(isParagraphRightToLeft, parts.length);
  return directions;
}

/**
 * The direction that neighbours of each part adapt to, undefined for spaces and punctuation. A number within Arabic or
 * Hebrew counts as part of that.
 */
function seenDirections(parts: readonly string[], isParagraphRightToLeft: boolean): (boolean | undefined)[] {
  let last = isParagraphRightToLeft;
  return parts.map((part) => {
    if (number.test(part)) return last;
    if (!/\p{L}/u.test(part)) return undefined;
    last = rightToLeft.test(part);
    return last;
  });
}

/** The indexes of the brackets that belong together, in the order of the opening ones. */
function bracketPairs(parts: readonly string[]): (readonly [open: number, close: number])[] {
  const pairs: (readonly [number, number])[] = [];
  const open: number[] = [];
  for (const [index, part] of parts.entries()) {
    const opening = openingBrackets.get(part);
    if (opening === undefined) {
      if (!/^[([{]$/.test(part)) continue;
      if (open.length === maxBracketDepth) break;
      open.push(index);
      continue;
    }
    const at = open.findLastIndex((each) => parts[each] === opening);
    if (at >= 0) pairs.push([open.splice(at)[0]!, index]);
  }
  return pairs.sort(([one], [other]) => one - other);
}

/** Browsers stop looking for pairs at a bracket that is nested deeper. */
const maxBracketDepth = 63;

const openingBrackets = new Map([
  [')', '('],
  [']', '['],
  ['}', '{'],
]);

const number = /\p{Nd}/u;

/** Hebrew, Arabic and the scripts after them, their presentation forms, and the right-to-left scripts of plane 1. */
const rightToLeft = /[\u0590-\u08ff\u200f\ufb1d-\ufdff\ufe70-\ufefc\u{10800}-\u{10fff}\u{1e800}-\u{1efff}]/u;
