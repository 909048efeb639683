import { familiesOf } from './fonts.ts';
import type { TextLook } from './rich-text.ts';

/** How much smaller raised and lowered letters are, and how far they stand from the baseline, in shares of the size. */
export const smallScale = 0.65;
export const raise = 0.34;
export const lower = -0.1;

/** A font for a canvas or a style. */
export function fontOf({ font, size, isBold, isItalics }: TextLook, scale = 1): string {
  return `${isItalics ? 'italic ' : ''}${isBold ? 700 : 400} ${size * scale}px ${familiesOf(font)}`;
}

export function isSmall({ isSuperscript, isSubscript }: TextLook): boolean {
  return isSuperscript || isSubscript;
}
