/** Whether a paragraph runs from right to left: its first letter says so, as in the browser. */
export function isRightToLeft(text: string): boolean {
  const [letter] = /[\p{L}\u200e\u200f]/u.exec(text) ?? [];
  return letter !== undefined && rightToLeft.test(letter);
}

/** Hebrew, Arabic, Syriac, Thaana, N'Ko and what follows them, their presentation forms, and the old and new scripts of plane 1. */
const rightToLeft = /[\u0590-\u08ff\u200f\ufb1d-\ufdff\ufe70-\ufefc\u{10800}-\u{10fff}\u{1e800}-\u{1efff}]/u;
