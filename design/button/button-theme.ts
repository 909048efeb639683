import { css } from '@emotion/react';
import type { CSSObject } from '@mui/material/styles';
import { CAN_HOVER, KEYBOARD_FOCUS } from '../base/focus-ring.ts';
import type { ThemeFragment } from '../base/local-theme.tsx';
import { QUILVANE_NO_SHADOW } from '../tokens/shadows.ts';
import { QUILVANE_TYPOGRAPHY_BUTTON, QUILVANE_TYPOGRAPHY_BUTTON_SMALL } from '../tokens/type-scale.ts';
import { BUTTON_COMBINATIONS, generateBasicStyle, hasFilledFocusRing } from './button-colors.ts';

export const BUTTON_ICON_SMALL = 16;
export const BUTTON_ICON_NORMAL = 24;

interface Size {
  /** Height and font, if they don't follow from the paddings. */
  box?: CSSObject;
  plain: string;
  withStartIcon: string;
  iconOnly: { side: number; minWidth?: number };
  withEndIcon: string;
  endIcon: { top: number; right: number };
}

const SIZES = ['Large', 'Medium', 'Small'] as const;
type Sizes = Record<(typeof SIZES)[number], Size>;

const buttonSizes: Sizes = {
  Large: {
    box: { height: 48 },
    plain: '14px 32px',
    withStartIcon: '12px 32px 12px 24px',
    iconOnly: { side: 24 },
    withEndIcon: '12px 56px 12px 32px',
    endIcon: { top: 12, right: 24 },
  },
  Medium: {
    plain: '10.5px 24px',
    withStartIcon: '8px 24px 8px 16px',
    iconOnly: { side: 16, minWidth: 56 },
    withEndIcon: '8px 48px 8px 24px',
    endIcon: { top: 8, right: 16 },
  },
  Small: {
    box: {
      height: 24,
      fontSize: QUILVANE_TYPOGRAPHY_BUTTON_SMALL.fontSize,
      fontWeight: QUILVANE_TYPOGRAPHY_BUTTON_SMALL.fontWeight,
      lineHeight: QUILVANE_TYPOGRAPHY_BUTTON_SMALL.lineHeight,
    },
    plain: '4px 16px',
    withStartIcon: '2px 16px 2px 12px',
    iconOnly: { side: 16, minWidth: 48 },
    withEndIcon: '4px 36px 4px 16px',
    endIcon: { top: 4, right: 12 },
  },
};

/** The paddings are 3 px smaller, because the focus ring is a border of that width. */
export const filledButtonFocusedSizes: Sizes = {
  Large: {
    plain: '11px 29px',
    withStartIcon: '9px 29px 9px 21px',
    iconOnly: { side: 21 },
    withEndIcon: '9px 53px 9px 29px',
    endIcon: { top: 9, right: 21 },
  },
  Medium: {
    plain: '7.5px 21px',
    withStartIcon: '5px 21px 5px 13px',
    iconOnly: { side: 13, minWidth: 53 },
    withEndIcon: '5px 45px 5px 21px',
    endIcon: { top: 5, right: 13 },
  },
  Small: {
    plain: '0px 13px',
    withStartIcon: '1px 13px 1px 9px',
    iconOnly: { side: 13, minWidth: 45 },
    withEndIcon: '1px 33px 1px 13px',
    endIcon: { top: 1, right: 9 },
  },
};

const root: CSSObject = {
  ...QUILVANE_TYPOGRAPHY_BUTTON,
  display: 'inline-block',
  boxSizing: 'border-box',
  minWidth: 'fit-content',
  border: 0,
  borderRadius: 100,
  outline: 0,
  whiteSpace: 'nowrap',
  textTransform: 'none',
  ...QUILVANE_NO_SHADOW,
  [CAN_HOVER]: { '&:hover': QUILVANE_NO_SHADOW },
  '&:active': QUILVANE_NO_SHADOW,
  [KEYBOARD_FOCUS]: { ...QUILVANE_NO_SHADOW, transition: 'background-color 0.2s linear' },
  '&.Mui-disabled': { border: 0, cursor: 'not-allowed', pointerEvents: 'auto' },
  '&.TavloButton-loading': { cursor: 'default' },
  // The system's contrast themes remove the backgrounds and shadows that show where a button is.
  '@media (forced-colors: active)': { outline: '1px solid currentcolor', outlineOffset: -1 },

  '& .MuiButton-startIcon': { display: 'inline-block', verticalAlign: 'top', height: BUTTON_ICON_SMALL },
  '&:not(.MuiButton-sizeSmall) .MuiButton-startIcon': { height: BUTTON_ICON_NORMAL, marginLeft: -3 },
  '&.TavloButton-icon-only .MuiButton-startIcon.MuiButton-icon': { marginLeft: 0, marginRight: 0 },
  '& .MuiButton-endIcon': { position: 'absolute', margin: 0 },
  '& .MuiButton-icon > [class*="icon-"]': { fontSize: BUTTON_ICON_NORMAL },
  '&.MuiButton-sizeSmall .MuiButton-icon > [class*="icon-"]': { fontSize: BUTTON_ICON_SMALL },
  ...sizeRules('&', buttonSizes),

  // Hide everything but the loading icon, and keep its space, so that the button's width doesn't change.
  '&.TavloButton-loading-center > span:not(.TavloButton-loadingIndicator)': { visibility: 'hidden' },
  '& .TavloButton-loadingIndicator-center': {
    position: 'absolute',
    top: 'calc(50% - 12px)',
    left: 'calc(50% - 12px)',
    lineHeight: 1,
  },
  '&.MuiButton-sizeSmall .TavloButton-loadingIndicator-center': {
    top: 'calc(50% - 8px)',
    left: 'calc(50% - 8px)',
  },
};

/** Serialises the styles once. As an object, this long table would be serialised for every render of a button. */
function written(style: CSSObject): CSSObject {
  return css(style as Parameters<typeof css>[0]) as unknown as CSSObject;
}

export const buttonTheme: ThemeFragment = {
  components: { MuiButton: { styleOverrides: { root: written({ ...root, ...combinations() }) } } },
};

function combinations(): CSSObject {
  const rules: CSSObject = {};
  for (const [level, color, drawing] of BUTTON_COMBINATIONS) {
    const selector = `&.TavloButton-${level}Level.TavloButton-${color}Color.TavloButton-${drawing}DrawingStyle`;
    rules[selector] = generateBasicStyle(level, color, drawing);
    if (hasFilledFocusRing(level, color, drawing)) {
      Object.assign(rules, sizeRules(`${selector}:is(.Mui-focusVisible, :focus-visible)`, filledButtonFocusedSizes));
    }
  }
  return rules;
}

function sizeRules(selector: string, sizes: Sizes): CSSObject {
  const rules: CSSObject = {};
  for (const name of SIZES) {
    const size = sizes[name];
    const line = { lineHeight: name === 'Small' ? '16px' : '24px' };
    const button = `${selector}.MuiButton-size${name}`;
    rules[button] = { ...size.box, padding: size.plain };
    rules[`${button}.TavloButton-hasStartIcon`] = { padding: size.withStartIcon, ...line };
    rules[`${button}.TavloButton-hasEndIcon`] = { padding: size.withEndIcon, ...line };
    rules[`${button}.TavloButton-hasEndIcon .MuiButton-endIcon`] = size.endIcon;
    rules[`${button}.TavloButton-hasStartIcon.TavloButton-icon-only`] = {
      paddingLeft: size.iconOnly.side,
      paddingRight: size.iconOnly.side,
      minWidth: size.iconOnly.minWidth,
    };
  }
  return rules;
}
