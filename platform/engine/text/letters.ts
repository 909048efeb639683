import { familiesOf } from './fonts.ts';
import type { TextLook } from './rich-text.ts';

/** Relative size of superscript and subscript, and their distance from the baseline as a fraction of the font size. */
export const smallScale = 0.65;
export const raise = 0.34;
export const lower = -0.1;

/** The CSS `font` value for a text style. */
export function fontOf({ font, size, isBold, isItalics }: TextLook, scale = 1): string {
  return `${isItalics ? 'italic ' : ''}${isBold ? 700 : 400} ${size * scale}px ${familiesOf(font)}`;
}

export function isSmall({ isSuperscript, isSubscript }: TextLook): boolean {
  return isSuperscript || isSubscript;
}
