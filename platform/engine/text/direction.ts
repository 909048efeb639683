import type { Paragraph } from './rich-text.ts';

/**
 * Whether a paragraph runs from right to left. Its first letter decides, as in browsers. With `prefersRightToLeft`, any
 * letter does, so that an Arabic sentence may begin with a Latin word.
 */
export function isRightToLeft({ runs, prefersRightToLeft }: Paragraph): boolean {
  const text = runs.map((run) => run.text).join('');
  // A paragraph may have thousands of letters, and is read with every key press.
  const deciding = text.match(prefersRightToLeft ? /[\p{L}\u200e\u200f]/gu : /[\p{L}\u200e\u200f]/u) ?? [];
  return deciding.some((letter) => rightToLeft.test(letter));
}

export function isPageRightToLeft(): boolean {
  return document.documentElement?.dir === 'rtl';
}

/**
 * The direction of each part of a paragraph, true for right to left. Letters have their own direction, numbers run from
 * left to right, and anything between two parts of the same direction follows them.
 */
export function directionsOf(parts: readonly string[], isParagraphRightToLeft: boolean): boolean[] {
  const directions: boolean[] = [];
  /** The direction that neighbours of a part adapt to: a number within Arabic or Hebrew counts as part of that. */
  let before = isParagraphRightToLeft;
  let neutral = 0;
  const settle = (after: boolean, until: number) => {
    for (; neutral < until; neutral++) directions[neutral] = before === after ? after : isParagraphRightToLeft;
  };
  for (const [index, part] of parts.entries()) {
    const isNumber = /\p{Nd}/u.test(part);
    if (!isNumber && !/\p{L}/u.test(part)) continue;
    const sees = isNumber ? before : rightToLeft.test(part);
    settle(sees, index);
    directions[index] = !isNumber && sees;
    before = sees;
    neutral = index + 1;
  }
  settle(isParagraphRightToLeft, parts.length);
  return directions;
}

/** Hebrew, Arabic and the scripts after them, their presentation forms, and the right-to-left scripts of plane 1. */
const rightToLeft = /[\u0590-\u08ff\u200f\ufb1d-\ufdff\ufe70-\ufefc\u{10800}-\u{10fff}\u{1e800}-\u{1efff}]/u;
