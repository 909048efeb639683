import type { CSSObject } from '@mui/material/styles';
import { QUILVANE_TEXT } from './colors.ts';

export const QUILVANE_FONT_FAMILY =
  "'Noto Sans', 'Noto Sans JP', sans-serif, BlinkMacSystemFont, system-ui, -apple-system";

export const QUILVANE_TYPOGRAPHY_H1 = style(72, 88, 300);
export const QUILVANE_TYPOGRAPHY_H2 = style(48, 56, 300);
export const QUILVANE_TYPOGRAPHY_H3 = style(32, 40, 400);
export const QUILVANE_TYPOGRAPHY_H4 = style(24, 32, 400);
export const QUILVANE_TYPOGRAPHY_H5 = style(20, 24, 400, '0.02em');
export const QUILVANE_TYPOGRAPHY_SUBTITLE_01 = style(18, 24, 400, '0.02em');
export const QUILVANE_TYPOGRAPHY_SUBTITLE_02 = style(16, 24, 400, '0.02em');
export const QUILVANE_TYPOGRAPHY_SUBTITLE_03 = style(14, 24, 600, '0.01em');
export const QUILVANE_TYPOGRAPHY_SUBTITLE_04 = style(14, 24, 400, '0.01em');
export const QUILVANE_TYPOGRAPHY_BODY = style(14, 24, 400);
export const QUILVANE_TYPOGRAPHY_BODY_LINK = link(QUILVANE_TYPOGRAPHY_BODY);
export const QUILVANE_TYPOGRAPHY_BUTTON = style(14, 19, 600, '0.02em');
export const QUILVANE_TYPOGRAPHY_BUTTON_UPPERCASE = uppercase(QUILVANE_TYPOGRAPHY_BUTTON);
export const QUILVANE_TYPOGRAPHY_BUTTON_SMALL = style(12, 16, 600);
export const QUILVANE_TYPOGRAPHY_BUTTON_SMALL_UPPERCASE = uppercase(QUILVANE_TYPOGRAPHY_BUTTON_SMALL);
export const QUILVANE_TYPOGRAPHY_SMALL_TEXT = style(12, 20, 400);
export const QUILVANE_TYPOGRAPHY_SMALL_TEXT_LINK = link(QUILVANE_TYPOGRAPHY_SMALL_TEXT);
export const QUILVANE_TYPOGRAPHY_SMALL_TEXT_UPPERCASE = uppercase(QUILVANE_TYPOGRAPHY_SMALL_TEXT, '0.02em');
export const QUILVANE_TYPOGRAPHY_EYEBROW = style(10, 16, 400);
export const QUILVANE_TYPOGRAPHY_EYEBROW_UPPERCASE = uppercase(QUILVANE_TYPOGRAPHY_EYEBROW, '0.1em');

export const QUILVANE_TYPOGRAPHY_WRAP = {
  whiteSpace: 'normal',
  wordBreak: 'break-word',
  wordWrap: 'break-word',
} satisfies CSSObject;

function style(size: number, lineHeight: number, fontWeight: number, letterSpacing = 'normal') {
  return {
    fontFamily: QUILVANE_FONT_FAMILY,
    fontSize: `${size}px`,
    lineHeight: `${lineHeight}px`,
    fontWeight,
    letterSpacing,
    color: QUILVANE_TEXT,
  } satisfies CSSObject;
}

function link(base: ReturnType<typeof style>) {
  return { ...base, textDecoration: 'underline', cursor: 'pointer' } satisfies CSSObject;
}

function uppercase(base: ReturnType<typeof style>, letterSpacing = base.letterSpacing) {
  return { ...base, letterSpacing, textTransform: 'uppercase' } satisfies CSSObject;
}
