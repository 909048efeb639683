/*
 * Supplies the icons and the theme fragment for a checkbox with a label. Each icon is a single
 * path with its mark cut out, and takes its colour from the text colour that `checkboxTheme` sets
 * on the box. The theme responds to the framework's state classes and to `TavloCheckbox-` classes,
 * which the component using it must set on the box or the wrapper.
 */
import SvgIcon from '@mui/material/SvgIcon';
import { alpha, type CSSObject } from '@mui/material/styles';
import { CAN_HOVER } from '../base/focus-ring.ts';
import type { ThemeFragment } from '../base/local-theme.tsx';
import {
  QUILVANE_BLUE,
  QUILVANE_DEEP_PURPLE,
  QUILVANE_NEUTRAL_DARK_GREY,
  QUILVANE_PURPLE_GRAPE,
  QUILVANE_TEXT,
} from '../tokens/colors.ts';
import { QUILVANE_FONT_FAMILY, QUILVANE_TYPOGRAPHY_BODY } from '../tokens/type-scale.ts';

const SQUARE = 'M5 3h14a2 2 0 0 1 2 2v14a2 2 0 0 1-2 2H5a2 2 0 0 1-2-2V5a2 2 0 0 1 2-2z';
const INNER_SQUARE = 'M5 4a1 1 0 0 0-1 1v14a1 1 0 0 0 1 1h14a1 1 0 0 0 1-1V5a1 1 0 0 0-1-1z';
/** Outlines with round ends. The even-odd rule cuts them out of the square. */
const TICK =
  'M8.942 12.058a.625.625 0 0 0-.884.884l2 2a.625.625 0 0 0 .884 0l5-5a.625.625 0 0 0-.884-.884L10.5 13.616z';
/**
 * With its round ends it runs from 6.75 to 17.25 across and from 11.25 to 12.75 down, so it is
 * centred on 12 both ways.
 */
const BAR = 'M7.5 11.25a.75.75 0 0 0 0 1.5h9a.75.75 0 0 0 0-1.5z';

export const unchecked = mark(`${SQUARE}${INNER_SQUARE}`);
export const ticked = mark(`${SQUARE}${TICK}`);
export const partly = mark(`${SQUARE}${BAR}`);

/**
 * Expects a path of two outlines, one inside the other. An area inside both counts as outside
 * under the even-odd rule and stays empty.
 */
function mark(path: string) {
  return (
    <SvgIcon>
      <path fillRule="evenodd" clipRule="evenodd" d={path} />
    </SvgIcon>
  );
}

/**
 * The three selectors weigh the same, so their order matters: the last rule must come after the
 * first to reset its padding from 5 to 0.
 */
const labelLook: CSSObject = {
  '.TavloLabeledBox.TavloCheckbox-wrap &': { paddingTop: 5, paddingBottom: 5 },
  '.TavloCheckbox-wrap.TavloLabeledBox-labelClickable &': { paddingLeft: 3 },
  '.TavloLabeledBox.TavloCheckbox-wrap-noTopBottomSpacing &': { paddingTop: 0, paddingBottom: 0 },
};

const halo = (opacity: number, border: string): CSSObject => ({
  backgroundColor: alpha(QUILVANE_PURPLE_GRAPE, opacity),
  boxShadow: `inset 0 0 0 1px ${border}`,
});
const CHECKED = '&.Mui-checked, &.MuiCheckbox-indeterminate';
const hovered: CSSObject = {
  ...halo(0.1, QUILVANE_DEEP_PURPLE),
  [CHECKED]: halo(0.1, QUILVANE_PURPLE_GRAPE),
};
/**
 * Same lines as `hovered`, but the fill is three times as opaque.
 */
const pressed: CSSObject = {
  ...halo(0.3, QUILVANE_DEEP_PURPLE),
  [CHECKED]: halo(0.3, QUILVANE_PURPLE_GRAPE),
};

/**
 * The box is 24 + 5 + 5 = 34 pixels high. Without spacing, margins of -5 reduce the height it
 * takes in the layout to 24, while the halo keeps its full size. The first `:hover` rule removes
 * the framework's own background, and the later rules put the halo in its place.
 */
export const checkboxTheme: ThemeFragment = {
  components: {
    MuiTypography: { styleOverrides: { root: labelLook } },
    MuiSvgIcon: { styleOverrides: { root: { fontSize: 24 } } },
    MuiCheckbox: {
      styleOverrides: {
        root: {
          ...QUILVANE_TYPOGRAPHY_BODY,
          fontFamily: QUILVANE_FONT_FAMILY,
          boxSizing: 'border-box',
          maxWidth: 34,
          maxHeight: 34,
          padding: 5,
          color: QUILVANE_TEXT,
          '.TavloCheckbox-wrap-noTopBottomSpacing &': { marginTop: -5, marginBottom: -5 },
          '&:hover': { backgroundColor: 'transparent' },
          [CHECKED]: { color: QUILVANE_PURPLE_GRAPE },
          '&.Mui-disabled': { color: QUILVANE_NEUTRAL_DARK_GREY },
          [CAN_HOVER]: { '&:hover': hovered },
          '&.TavloCheckbox-hybridDeviceHover': hovered,
          '&:not(.TavloCheckbox-noLabel):active, &:not(.TavloCheckbox-noLabel):has(input:active)': pressed,
          '&.TavloCheckbox-noLabel.Mui-focusVisible::after': {
            content: '""',
            position: 'absolute',
            inset: 7,
            outline: `2px solid ${QUILVANE_BLUE}`,
            pointerEvents: 'none',
          },
        },
      },
    },
  },
};
