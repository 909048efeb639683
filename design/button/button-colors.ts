/*
 * Turns a table of button colours into style objects. A combination of level, colour theme and
 * drawing style selects a row, and a status selects a cell; getColorThemeStatus translates that
 * cell to CSS, and generateBasicStyle puts the five cells of a row under their selectors. Cells
 * hold only what differs from the basic look, and the browser's cascade fills in the rest. Row
 * names are both lookup keys and the source of the exported list of combinations, so their format
 * must stay the same in each place.
 */
import { alpha, type CSSObject } from '@mui/material/styles';
import { CAN_HOVER, KEYBOARD_FOCUS } from '../base/focus-ring.ts';
import * as colors from '../tokens/colors.ts';

export type ButtonLevel = 'primary' | 'secondary' | 'tertiary';
/**
 * Not each colour goes with each level: red has only a primary row, and grey only a secondary and
 * a tertiary one.
 */
export type ButtonColorTheme = 'purple' | 'white' | 'red' | 'grey';
export type ButtonDrawingStyle = 'filled' | 'outlined' | 'text';
/**
 * There is no status for loading, which borrows the active look.
 */
export type ButtonStatus = 'basic' | 'hover' | 'focus' | 'active' | 'disabled';

/**
 * The loading look applies to a button with the class `TavloButton-loading`.
 */
export const BUTTON_ROOT_PREFIX = 'TavloButton';
export const BLEND_PLUM_AND_DARK_PURPLE_40 = '#71379A';
export const BLEND_PLUM_AND_DARK_PURPLE_60 = '#5D2985';
export const BUTTON_LIGHT_GREY = '#B8B8B8';
export const BUTTON_MID_GREY = '#8B8B8B';

/** One cell of the colour table. Missing values are as in the basic look. */
interface Look {
  background?: string;
  text?: string;
  /** Colour of the loading icon. */
  glyph?: string;
  /**
   * Drawn as an inset shadow, so a change from 1 to 2 pixels doesn't move the content. "none"
   * removes a shadow; a missing value leaves the one from an earlier rule.
   */
  outline?: [width: number, color: string] | 'none';
  /** Colour of a ring around the button while it has the focus by keyboard. */
  ring?: string;
  /**
   * Zero would count as missing.
   */
  opacity?: number;
}

/**
 * A row must have all five states, though a cell may be empty.
 */
type Looks = Record<ButtonStatus, Look>;

const WHITE = colors.QUILVANE_NEUTRAL_WHITE;
const DARK_GREY = colors.QUILVANE_NEUTRAL_DARK_GREY;
const GRAPE = colors.QUILVANE_PURPLE_GRAPE;
const DARK_PURPLE = colors.QUILVANE_DARK_PURPLE;
/**
 * Translucent, so what is behind the button shows through.
 */
const LIGHT_WASH = alpha(colors.QUILVANE_LIGHT_PURPLE, 0.2);
const PLUM_WASH = alpha(colors.QUILVANE_PLUM_100, 0.15);

/**
 * Each key is level, colour theme and drawing style, separated by single spaces. A new row
 * automatically joins BUTTON_COMBINATIONS, which splits the keys at those spaces.
 */
const LOOKS: Record<string, Looks> = {
  'primary purple filled': {
    basic: { background: colors.QUILVANE_PURPLE_PLUM, ...ink(WHITE) },
    hover: { background: BLEND_PLUM_AND_DARK_PURPLE_40 },
    focus: { background: BLEND_PLUM_AND_DARK_PURPLE_40, ring: colors.QUILVANE_BLUE },
    active: { background: BLEND_PLUM_AND_DARK_PURPLE_60 },
    disabled: { background: DARK_GREY, text: WHITE },
  },
  'primary white filled': {
    basic: { background: WHITE, ...ink(GRAPE) },
    hover: { background: alpha(WHITE, 0.8) },
    focus: { background: alpha(WHITE, 0.8), ring: WHITE },
    active: { background: alpha(WHITE, 0.6), ...ink(DARK_PURPLE) },
    disabled: { background: BUTTON_MID_GREY, ...ink(WHITE), opacity: 0.5 },
  },
  'primary red filled': {
    basic: { background: colors.QUILVANE_ERROR_OR_DESTRUCT, ...ink(WHITE) },
    hover: { background: colors.QUILVANE_DESTRUCT_STATE_1 },
    focus: { background: colors.QUILVANE_DESTRUCT_STATE_1, ring: colors.QUILVANE_BLUE },
    active: { background: colors.QUILVANE_DESTRUCT_STATE_2 },
    disabled: { background: DARK_GREY },
  },
  'secondary purple outlined': {
    basic: { background: 'transparent', ...ink(GRAPE), outline: [1, BUTTON_MID_GREY] },
    hover: { background: LIGHT_WASH, outline: [1, GRAPE] },
    focus: { background: LIGHT_WASH, outline: [2, colors.QUILVANE_BLUE] },
    active: { background: alpha(DARK_PURPLE, 0.2), ...ink(DARK_PURPLE), outline: [1, DARK_PURPLE] },
    disabled: { background: 'transparent', ...ink(DARK_GREY), outline: [1, DARK_GREY] },
  },
  'secondary grey outlined': {
    basic: { background: 'transparent', ...ink(colors.QUILVANE_NEUTRAL_GREY_1200), outline: [1, BUTTON_MID_GREY] },
    hover: { background: colors.QUILVANE_NEUTRAL_GREY_200, outline: [1, colors.QUILVANE_NEUTRAL_GREY_800] },
    focus: { background: colors.QUILVANE_NEUTRAL_GREY_200, outline: [2, colors.QUILVANE_BLUE] },
    active: { background: colors.QUILVANE_NEUTRAL_GREY_500, outline: [1, colors.QUILVANE_NEUTRAL_GREY_1100] },
    disabled: { background: WHITE, ...ink(DARK_GREY), outline: [1, DARK_GREY] },
  },
  'secondary white outlined': {
    basic: { background: 'transparent', ...ink(WHITE), outline: [1, BUTTON_LIGHT_GREY] },
    hover: { background: LIGHT_WASH },
    focus: { background: LIGHT_WASH, outline: [2, WHITE] },
    active: { background: alpha(DARK_PURPLE, 0.2) },
    disabled: { background: 'transparent', text: WHITE, opacity: 0.5 },
  },
  'tertiary purple text': {
    basic: { background: 'transparent', ...ink(GRAPE) },
    hover: { background: PLUM_WASH, outline: [1, GRAPE] },
    focus: { background: PLUM_WASH, outline: [2, colors.QUILVANE_BLUE] },
    active: { background: alpha(DARK_PURPLE, 0.4), ...ink(DARK_PURPLE), outline: [1, DARK_PURPLE] },
    disabled: { background: 'transparent', ...ink(DARK_GREY), outline: 'none' },
  },
  'tertiary white text': {
    basic: { background: 'transparent', ...ink(WHITE) },
    hover: { background: LIGHT_WASH, outline: [1, WHITE] },
    focus: { background: LIGHT_WASH, outline: [2, WHITE] },
    active: { background: alpha(colors.QUILVANE_PLUM_100, 0.35), outline: [1, WHITE] },
    disabled: { background: 'transparent', ...ink(DARK_GREY), outline: 'none', opacity: 0.5 },
  },
  'tertiary grey text': {
    basic: { background: 'transparent', ...ink(colors.QUILVANE_NEUTRAL_GREY_1200) },
    hover: { background: BUTTON_LIGHT_GREY, outline: [1, colors.QUILVANE_NEUTRAL_GREY_1100] },
    focus: { background: colors.QUILVANE_NEUTRAL_GREY_600, outline: 'none', ring: colors.QUILVANE_BLUE },
    active: { background: BUTTON_MID_GREY, outline: [1, colors.QUILVANE_NEUTRAL_GREY_1200] },
    disabled: { background: 'transparent', ...ink(DARK_GREY), outline: 'none' },
  },
};

/** The nine combinations with colours in the table. All others look like the framework's buttons. */
export const BUTTON_COMBINATIONS = Object.keys(LOOKS).map(
  (name) => name.split(' ') as [ButtonLevel, ButtonColorTheme, ButtonDrawingStyle],
);

/** The style of one cell of the colour table. Empty if the table has none. */
export function getColorThemeStatus(
  level: ButtonLevel,
  colorTheme: ButtonColorTheme,
  status: ButtonStatus,
  drawingStyle: ButtonDrawingStyle,
): CSSObject {
  // The types allow 3 × 4 × 3 = 36 combinations, but the table has nine, so the row may be
  // missing.
  const look = LOOKS[`${level} ${colorTheme} ${drawingStyle}`]?.[status];
  if (!look) return {};
  // Spreading a missing value adds nothing, so the result has only the properties that the cell
  // sets. For example, hover in "secondary purple outlined" gives a background and the shadow
  // "inset 0 0 0 1px" in grape, and the text colour stays that of the basic look.
  return {
    ...(look.background && { backgroundColor: look.background }),
    ...(look.text && { color: look.text }),
    ...(look.glyph && { '& .icon-loading': { color: look.glyph } }),
    ...(look.outline && { boxShadow: outlineShadow(look.outline) }),
    ...(look.opacity && { opacity: look.opacity }),
    ...(look.ring && getFilledButtonFocusVisibleStyle(look.ring)),
  };
}

/** The styles of all states for one combination. If several states apply, the later one wins. */
export function generateBasicStyle(
  level: ButtonLevel,
  colorTheme: ButtonColorTheme,
  drawingStyle: ButtonDrawingStyle,
): CSSObject {
  const status = (name: ButtonStatus) => getColorThemeStatus(level, colorTheme, name, drawingStyle);
  // These state selectors are equally specific, so their order decides: disabled must stay last to
  // win over loading. Only properties that both states set are replaced. A "secondary white
  // outlined" button that is pressed while it has keyboard focus takes the active background but
  // keeps the 2px focus outline.
  return {
    ...status('basic'),
    [CAN_HOVER]: { '&:hover': status('hover') },
    [KEYBOARD_FOCUS]: status('focus'),
    '&:active': status('active'),
    [`&.${BUTTON_ROOT_PREFIX}-loading`]: status('active'),
    '&.Mui-disabled': status('disabled'),
  };
}

/** Whether keyboard focus draws a ring around the button. The paddings shrink for it. */
export function hasFilledFocusRing(...[level, colorTheme, drawingStyle]: (typeof BUTTON_COMBINATIONS)[number]) {
  // True for the three filled rows and for "tertiary grey text"; the other rows show focus with an
  // outline. A combination without a row gives false.
  return LOOKS[`${level} ${colorTheme} ${drawingStyle}`]?.focus.ring !== undefined;
}

/**
 * The background ends inside the transparent 3px border, and the pseudo-element reaches out over
 * that border. Its ring takes the outer 2px, which leaves a gap of 1px between ring and
 * background. The offsets of -3 must match the border width, and the button must be positioned, or
 * the ring would be placed relative to another element.
 */
function getFilledButtonFocusVisibleStyle(color: string): CSSObject {
  return {
    border: '3px solid transparent',
    backgroundClip: 'padding-box',
    '&::after': {
      content: '""',
      position: 'absolute',
      top: -3,
      right: -3,
      bottom: -3,
      left: -3,
      borderRadius: 100,
      boxShadow: outlineShadow([2, color]),
    },
  };
}

/**
 * For example, [2, color] becomes "inset 0 0 0 2px" followed by the colour: no offset and no blur,
 * just a line along the inner edge.
 */
function outlineShadow(outline: NonNullable<Look['outline']>): string {
  return outline === 'none' ? 'none' : `inset 0 0 0 ${outline[0]}px ${outline[1]}`;
}

/** The same colour for the text and the loading icon. */
function ink(color: string): Look {
  // Cells that set only `text` leave the icon in its basic colour.
  return { text: color, glyph: color };
}
