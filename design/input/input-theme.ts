import type { CSSObject } from '@mui/material/styles';
import type { ThemeFragment } from '../base/local-theme.tsx';
import {
  QUILVANE_BLUE,
  QUILVANE_DARK_PURPLE,
  QUILVANE_ERROR_OR_DESTRUCT,
  QUILVANE_NEUTRAL_DARK_GREY,
  QUILVANE_NEUTRAL_GREY_700,
  QUILVANE_NEUTRAL_GREY_PLUM_DARK,
  QUILVANE_NEUTRAL_WHITE,
  QUILVANE_PURPLE_GRAPE,
  QUILVANE_SUCCESS,
  QUILVANE_TEXT,
  QUILVANE_TEXT_HEADER,
  QUILVANE_TEXT_LABEL,
} from '../tokens/colors.ts';
import { QUILVANE_FOCUS_SHADOW } from '../tokens/shadows.ts';
import {
  QUILVANE_TYPOGRAPHY_SMALL_TEXT,
  QUILVANE_TYPOGRAPHY_SUBTITLE_02,
  QUILVANE_TYPOGRAPHY_SUBTITLE_04,
} from '../tokens/type-scale.ts';

const STATUS = '.TavloInput-success, .TavloInput-error';
const BY_POINTER = '&.TavloInput-hasFocus.TavloInput-clickFocus';
const BY_KEYBOARD = '&.TavloInput-hasFocus:not(.TavloInput-clickFocus)';

/** Classes are repeated to override the framework's rules for focus, hover and disabled. */
const OUTLINE = '& .MuiOutlinedInput-root.MuiOutlinedInput-root .MuiOutlinedInput-notchedOutline';
const BOX = '& .MuiFilledInput-root.MuiFilledInput-root';

const outline = (width: number, color: string): CSSObject => ({ [OUTLINE]: { border: `${width}px solid ${color}` } });
const box = (width: number, color: string): CSSObject => ({ [BOX]: { border: `${width}px solid ${color}` } });

const light: CSSObject = {
  ...outline(1, QUILVANE_NEUTRAL_GREY_700),
  '& .MuiOutlinedInput-root': { borderRadius: 4, padding: 0, backgroundColor: QUILVANE_NEUTRAL_WHITE },
  '& .MuiOutlinedInput-input': { padding: '12px 16px' },
  '& .MuiOutlinedInput-notchedOutline legend': { fontSize: 12, letterSpacing: '0.02em', marginLeft: 2 },
  [BY_POINTER]: outline(1, QUILVANE_PURPLE_GRAPE),
  [BY_KEYBOARD]: outline(2, QUILVANE_BLUE),
  '&.TavloInput-success.TavloInput-success': outline(1, QUILVANE_SUCCESS),
  '&.TavloInput-error.TavloInput-error': outline(1, QUILVANE_ERROR_OR_DESTRUCT),
  // Moves the border inside the focus ring, which is as large as the field.
  [`${BY_KEYBOARD}:is(${STATUS}).TavloInput-hasLabel:not(.TavloInput-mini) .MuiOutlinedInput-notchedOutline`]: {
    top: -2,
    right: 3,
    bottom: 5,
    left: 3,
    '& legend': { marginLeft: -1 },
  },
  [`${BY_KEYBOARD}:is(${STATUS}).TavloInput-mini`]: outline(2, QUILVANE_BLUE),
  '&:has(.MuiInputBase-root.Mui-disabled)': outline(1, QUILVANE_NEUTRAL_DARK_GREY),
};

const dark: CSSObject = {
  ...box(2, QUILVANE_NEUTRAL_GREY_PLUM_DARK),
  '& .MuiFilledInput-root': {
    boxSizing: 'border-box',
    minHeight: 48,
    padding: 0,
    borderRadius: 4,
    '&, &:hover, &.Mui-focused, &.Mui-disabled': { backgroundColor: QUILVANE_NEUTRAL_WHITE },
    '&::before, &::after': { display: 'none' },
    '&.MuiInputBase-multiline': { minHeight: 128, alignItems: 'flex-start' },
  },
  '& .MuiFilledInput-input': { padding: '10px 14px' },
  '&.TavloInput-hasLabel:not(.TavloInput-mini) .MuiFilledInput-input': { paddingTop: 16, paddingBottom: 4 },
  '&.TavloInput-mini': box(2, 'transparent'),
  // `:where` has no specificity, so the rules below for success, error and disabled override these.
  [`${BY_POINTER}:where(:not(.TavloInput-mini))`]: box(2, QUILVANE_PURPLE_GRAPE),
  [`${BY_KEYBOARD}:where(:not(.TavloInput-mini))`]: box(2, QUILVANE_BLUE),
  [`${BY_KEYBOARD}:where(.TavloInput-hasLabel, .TavloInput-mini)`]: {
    [BOX]: {
      margin: 2,
      border: `1px solid ${QUILVANE_DARK_PURPLE}`,
      outline: `2px solid ${QUILVANE_NEUTRAL_WHITE}`,
    },
    '&:not(.TavloInput-mini) .MuiFilledInput-root': {
      minHeight: 44,
      '&.MuiInputBase-multiline': { minHeight: 124 },
    },
    ...textInside(1),
    [`&:is(${STATUS})`]: textInside(2),
  },
  '&.TavloInput-success.TavloInput-success': box(2, QUILVANE_SUCCESS),
  '&.TavloInput-error.TavloInput-error': box(2, QUILVANE_ERROR_OR_DESTRUCT),
  '&:has(.MuiInputBase-root.Mui-disabled)': box(2, QUILVANE_NEUTRAL_DARK_GREY),
};

/** Subtracts the border from the padding, so that the text doesn't move when the border changes. */
function textInside(border: number): CSSObject {
  return {
    '&:not(.TavloInput-mini) .MuiFilledInput-input': { padding: `${16 - border}px ${14 - border}px ${4 - border}px` },
    '&.TavloInput-mini .MuiFilledInput-input': { padding: `${2 - border}px ${6 - border}px` },
  };
}

const text: CSSObject = {
  '& .MuiInputBase-input': {
    ...QUILVANE_TYPOGRAPHY_SUBTITLE_02,
    boxSizing: 'content-box',
    height: 24,
    opacity: 0.76,
    '&::placeholder': { color: QUILVANE_TEXT, opacity: 1 },
    '&:-webkit-autofill': { boxShadow: `0 0 0 100px ${QUILVANE_NEUTRAL_WHITE} inset`, borderRadius: 'inherit' },
    '&.Mui-disabled': { WebkitTextFillColor: QUILVANE_NEUTRAL_DARK_GREY, color: QUILVANE_NEUTRAL_DARK_GREY },
  },
  '& textarea.MuiInputBase-input': { height: 96 },
  '&.TavloInput-hasInput .MuiInputBase-input': { color: QUILVANE_TEXT_HEADER, opacity: 1 },
  '& .MuiInputAdornment-root': { height: 24, maxHeight: 'none', margin: '0 12px 0 0', '& i': { display: 'block' } },
  '& .Mui-disabled [class*="icon-"]': { color: QUILVANE_NEUTRAL_DARK_GREY, pointerEvents: 'none' },
};

const label: CSSObject = {
  '&.TavloInput-hasLabel:not(.TavloInput-mini)': { marginTop: 7 },
  '& .MuiInputLabel-root': {
    ...QUILVANE_TYPOGRAPHY_SUBTITLE_02,
    '&, &.Mui-focused': { color: QUILVANE_TEXT_LABEL },
    '&.Mui-disabled': { color: QUILVANE_NEUTRAL_DARK_GREY },
    transform: 'translate(16px, 12px)',
    '&.MuiInputLabel-shrink': {
      maxWidth: 'calc(133% - 44px)',
      lineHeight: '26.67px',
      transform: 'translate(15px, -10px) scale(0.75)',
    },
    '&.TavloInput-label-dark.MuiInputLabel-shrink': {
      fontSize: '13.33px',
      lineHeight: '21.33px',
      transform: 'translate(15px, 3px) scale(0.75)',
    },
  },
  '&:has(.MuiInputAdornment-root) .MuiInputLabel-root': {
    maxWidth: 'calc(100% - 56px)',
    '&.MuiInputLabel-shrink': { maxWidth: 'calc(133% - 44px)' },
    '&.TavloInput-label-dark.MuiInputLabel-shrink': { maxWidth: 'calc(133% - 76px)' },
  },
  '& .TavloInput-label-requiredPostfix': { color: QUILVANE_ERROR_OR_DESTRUCT, lineHeight: '14px' },
};

const message: CSSObject = {
  '& .TavloInput-helperText-root': {
    ...QUILVANE_TYPOGRAPHY_SMALL_TEXT,
    display: 'flex',
    justifyContent: 'space-between',
    gap: 8,
    margin: '4px 8px 0 16px',
    '&.Mui-disabled': { color: QUILVANE_NEUTRAL_DARK_GREY },
    '&.TavloInput-helperText-dark': { color: QUILVANE_NEUTRAL_WHITE },
  },
  '& .TavloInput-helperText-content': { display: 'flex', flexDirection: 'column', gap: 8 },
  '& .TavloInput-helperText-multilineCharacterCount': { marginLeft: 'auto' },
};

const mini: CSSObject = {
  '&.TavloInput-mini': {
    '& .MuiInputBase-root': { minHeight: 0 },
    '& .MuiInputBase-input': {
      ...QUILVANE_TYPOGRAPHY_SUBTITLE_04,
      color: QUILVANE_TEXT_HEADER,
      opacity: 1,
      padding: '4px 8px',
    },
    '& .MuiFilledInput-input': { padding: '2px 6px' },
    '& .MuiInputLabel-root': { position: 'static', transform: 'none' },
    '& .MuiOutlinedInput-notchedOutline': { top: 0, '& legend': { display: 'none' } },
    '& .MuiInputAdornment-root': { marginRight: 8, cursor: 'default' },
  },
};

const passwordToggle: CSSObject = {
  '& .TavloInput-passwordToggle': {
    color: QUILVANE_TEXT,
    cursor: 'pointer',
    outline: 'none',
    borderRadius: 2,
    '&:focus-visible': QUILVANE_FOCUS_SHADOW,
  },
};

export const inputTheme: ThemeFragment = {
  components: {
    MuiTextField: {
      styleOverrides: {
        root: {
          ...text,
          ...label,
          ...message,
          ...passwordToggle,
          '&.TavloInput-light': light,
          '&.TavloInput-dark': dark,
          ...mini,
        },
      },
    },
  },
};
