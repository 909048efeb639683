/*
 * Supplies the styles for a field border with a label gap, and its disabled colours. Browsers draw
 * a fieldset's top border through the middle of its legend, so the 16px legend needs `top: -8` to
 * bring that line level with the field's edge.
 */
import type { CSSObject } from '@emotion/react';
import { QUILVANE_NEUTRAL_DARK_GREY, QUILVANE_NEUTRAL_GREY_700, QUILVANE_TEXT_LABEL } from '../tokens/colors.ts';
import { QUILVANE_FONT_FAMILY } from '../tokens/type-scale.ts';

/** A fieldset that draws the field's border. Its legend makes a gap for the small label. */
export const notchedFrame = (beforeNotch: number, besideLabel: number): CSSObject => ({
  position: 'absolute',
  top: -8,
  right: 0,
  bottom: 0,
  left: 0,
  minWidth: 0,
  margin: 0,
  padding: `0 ${beforeNotch}px`,
  border: `1px solid ${QUILVANE_NEUTRAL_GREY_700}`,
  borderRadius: 4,
  textAlign: 'start',
  pointerEvents: 'none',
  '& legend': {
    boxSizing: 'border-box',
    maxWidth: '100%',
    fontFamily: QUILVANE_FONT_FAMILY,
    fontSize: 12,
    lineHeight: '16px',
    padding: `0 ${besideLabel}px`,
    color: QUILVANE_TEXT_LABEL,
    letterSpacing: 'normal',
  },
});

/**
 * Spans in the legend are named separately, since a colour set on them would beat an inherited
 * one.
 */
export const disabledFrame: CSSObject = {
  borderColor: QUILVANE_NEUTRAL_DARK_GREY,
  '& legend, & legend span': { color: QUILVANE_NEUTRAL_DARK_GREY },
};
