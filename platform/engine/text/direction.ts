/** Whether a paragraph runs from right to left: its first letter says so, as in the browser. */
export function isRightToLeft(text: string): boolean {
  const [letter] = /[\p{L}\u200e\u200f]/u.exec(text) ?? [];
  return letter !== undefined && rightToLeft.test(letter);
}

/**
 * The direction of each part of a paragraph: letters have their own, numbers run from left to right, and whatever stands
 * between two parts of one direction follows them.
 */
export function directionsOf(parts: readonly string[], isParagraphRightToLeft: boolean): boolean[] {
  const directions: boolean[] = [];
  /** How the text before and after sees a part: a number within Arabic or Hebrew belongs to it. */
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

/** Hebrew, Arabic and what follows them, their presentation forms, and the scripts of plane 1 that run that way. */
const rightToLeft = /[\u0590-\u08ff\u200f\ufb1d-\ufdff\ufe70-\ufefc\u{10800}-\u{10fff}\u{1e800}-\u{1efff}]/u;
