import type { CSSObject } from '@emotion/react';
import styled from '@emotion/styled';
import { disabledFrame, notchedFrame } from '../input/notched-frame.ts';
import {
  QUILVANE_BLUE,
  QUILVANE_DARK_PURPLE,
  QUILVANE_ERROR_OR_DESTRUCT,
  QUILVANE_NEUTRAL_DARK_GREY,
  QUILVANE_NEUTRAL_WHITE,
  QUILVANE_PURPLE_GRAPE,
  QUILVANE_SUCCESS,
  QUILVANE_TEXT,
  QUILVANE_TEXT_HEADER,
  QUILVANE_TEXT_LABEL,
} from '../tokens/colors.ts';
import {
  QUILVANE_TYPOGRAPHY_EYEBROW,
  QUILVANE_TYPOGRAPHY_SMALL_TEXT,
  QUILVANE_TYPOGRAPHY_SMALL_TEXT_UPPERCASE,
  QUILVANE_TYPOGRAPHY_SUBTITLE_02,
} from '../tokens/type-scale.ts';

const asterisk = '& [class$="equired-postfix"], & [class$="equiredPostfix"]';

const box: CSSObject = {
  ...QUILVANE_TYPOGRAPHY_SUBTITLE_02,
  position: 'relative',
  boxSizing: 'border-box',
  display: 'flex',
  flexWrap: 'wrap',
  alignItems: 'center',
  minHeight: 48,
  padding: '11px 36px 11px 16px',
  borderRadius: 4,
  cursor: 'text',
  '&.SelectLaunchButton-dark': { backgroundColor: QUILVANE_NEUTRAL_WHITE },
  '&.SelectLaunchButton-needsTopSpace': { paddingTop: 17 },
  '&.SelectLaunchButton-disabled': { cursor: 'default', '& i': { color: QUILVANE_NEUTRAL_DARK_GREY } },
};

const frame: CSSObject = {
  ...notchedFrame(7, 5),
  '&.SelectLaunchButton-fieldset-emptyLegend': { top: 0 },
  '&.SelectLaunchButton-fieldset-inputFocus': { borderColor: QUILVANE_PURPLE_GRAPE },
  '&.SelectLaunchButton-fieldset-success': { borderColor: QUILVANE_SUCCESS },
  '&.SelectLaunchButton-fieldset-error': { borderColor: QUILVANE_ERROR_OR_DESTRUCT },
  '&.SelectLaunchButton-fieldset-focusVisible:not(.SelectLaunchButton-fieldset-dark)': {
    border: `2px solid ${QUILVANE_BLUE}`,
    padding: '0 6px',
  },
  '&.SelectLaunchButton-fieldset-dark': {
    borderWidth: 2,
    // Drawn inside, on the white background of the field.
    '&.SelectLaunchButton-fieldset-focusVisible::after': {
      content: '""',
      position: 'absolute',
      inset: 0,
      border: `1px solid ${QUILVANE_DARK_PURPLE}`,
      borderRadius: 2,
    },
    '&.SelectLaunchButton-fieldset-error::after': { border: `2px solid ${QUILVANE_ERROR_OR_DESTRUCT}` },
    '&.SelectLaunchButton-fieldset-success::after': { border: `2px solid ${QUILVANE_SUCCESS}` },
  },
  '&.SelectLaunchButton-fieldset-disabled': disabledFrame,
};

const innerFrame: CSSObject = {
  position: 'absolute',
  top: 3,
  right: 3,
  bottom: 3,
  left: 3,
  minWidth: 0,
  margin: 0,
  padding: '0 4px',
  border: '1px solid',
  borderRadius: 2,
  pointerEvents: 'none',
  '&.SelectLaunchButton-alertFieldset-error': { borderColor: QUILVANE_ERROR_OR_DESTRUCT },
  '&.SelectLaunchButton-alertFieldset-success': { borderColor: QUILVANE_SUCCESS },
  '&.SelectLaunchButton-alertFieldset-disabled': { borderColor: QUILVANE_NEUTRAL_DARK_GREY },
  '& .spacer-legend': { height: 1, padding: 0 },
};

const fieldLabel: CSSObject = {
  position: 'absolute',
  left: 16,
  right: 36,
  color: QUILVANE_TEXT_LABEL,
  [['labelIsInCorner', 'menuOpen', 'focusVisible', 'blankOptionSelected']
    .map((state) => `&.TavloInputSelect-label-${state}`)
    .join(', ')]: { visibility: 'hidden' },
  '&.TavloInputSelect-label-disabled': { color: QUILVANE_NEUTRAL_DARK_GREY },
};

const textInput: CSSObject = {
  ...QUILVANE_TYPOGRAPHY_SUBTITLE_02,
  flex: 1,
  boxSizing: 'border-box',
  width: 30,
  height: 26,
  margin: 0,
  padding: 0,
  border: 0,
  outline: 'none',
  background: 'transparent',
  color: QUILVANE_TEXT_HEADER,
  textOverflow: 'ellipsis',
  // Leaves room for the small label above.
  '&.SelectLaunchButton-input-dark.SelectLaunchButton-input-placeholderUp': { position: 'relative', top: 5 },
  '&:disabled': { color: QUILVANE_NEUTRAL_DARK_GREY, WebkitTextFillColor: QUILVANE_NEUTRAL_DARK_GREY },
};

const tag: CSSObject = {
  boxSizing: 'border-box',
  display: 'inline-flex',
  alignItems: 'center',
  maxWidth: 'calc(100% - 6px)',
  height: 26,
  color: QUILVANE_TEXT_HEADER,
  '& .InputSelect-tag-text': { overflow: 'hidden', textOverflow: 'ellipsis', whiteSpace: 'nowrap' },
  '& i': { flexShrink: 0, margin: '0 16px 0 4px', fontSize: 24, color: QUILVANE_TEXT, cursor: 'pointer' },
  '&.InputSelect-tag-disabled': {
    color: QUILVANE_NEUTRAL_DARK_GREY,
    pointerEvents: 'none',
    '& i': { color: QUILVANE_NEUTRAL_DARK_GREY },
  },
};

const suffix: CSSObject = {
  position: 'absolute',
  top: 12,
  right: 8,
  color: QUILVANE_TEXT,
  cursor: 'pointer',
  outline: 'none',
  '&.SelectLaunchButton-arrowIcon': { transition: 'transform 0.2s', '&.is-open': { transform: 'rotate(180deg)' } },
  '&.SelectLaunchButton-arrowIcon-disabled': { color: QUILVANE_NEUTRAL_DARK_GREY, pointerEvents: 'none' },
  '&.SelectInput-clear:focus-visible': { outline: `2px solid ${QUILVANE_BLUE}` },
};

const notes: CSSObject = {
  display: 'flex',
  flexDirection: 'column',
  gap: 8,
  margin: '4px 8px 0 16px',
  '& .TavloInputSelect-helperText-root': {
    ...QUILVANE_TYPOGRAPHY_SMALL_TEXT,
    '&.TavloInputSelect-helperText-dark': { color: QUILVANE_NEUTRAL_WHITE },
    '&.TavloInputSelect-helperText-disabled': { color: QUILVANE_NEUTRAL_DARK_GREY },
  },
};

export const Container = styled.div({
  position: 'relative',
  width: '100%',
  '& .SelectLaunchButton-root': box,
  '& .SelectLaunchButton-fieldset': frame,
  '& .SelectLaunchButton-alertFieldset': innerFrame,
  '& .TavloInputSelect-darkLabel': {
    ...QUILVANE_TYPOGRAPHY_EYEBROW,
    position: 'absolute',
    top: 2,
    right: 36,
    left: 16,
    color: QUILVANE_TEXT_LABEL,
    '&.TavloInputSelect-darkLabel-disabled': { color: QUILVANE_NEUTRAL_DARK_GREY },
  },
  '& .TavloInputSelect-label': fieldLabel,
  '& .SelectLaunchButton-input': textInput,
  '& .SelectLaunchButton-prefixIcon': { display: 'flex', marginRight: 4 },
  '& .InputSelect-tag': tag,
  '& .SelectInput-suffixIcon': suffix,
  '& .TavloInputSelect-notes': notes,
  [asterisk]: { color: QUILVANE_ERROR_OR_DESTRUCT },
});

export const groupHeaderLook = {
  ...QUILVANE_TYPOGRAPHY_SMALL_TEXT_UPPERCASE,
  margin: '0 16px',
  padding: '6px 0 4px',
  borderBottom: `1px solid ${QUILVANE_NEUTRAL_DARK_GREY}`,
} as const;
