import { CAN_HOVER } from '../base/focus-ring.ts';
import type { ThemeFragment } from '../base/local-theme.tsx';
import * as colors from '../tokens/colors.ts';
import { QUILVANE_FOCUS_SHADOW } from '../tokens/shadows.ts';
import { QUILVANE_FONT_FAMILY } from '../tokens/type-scale.ts';

const TRACK = '+ .MuiSwitch-track';
const layer = { content: '""', position: 'absolute', zIndex: 2 } as const;

/** The track is 32 x 16 px in a box of 60 x 40 px, and the thumb moves 16 px. */
export const switchTheme: ThemeFragment = {
  components: {
    MuiSwitch: {
      styleOverrides: {
        root: {
          fontFamily: QUILVANE_FONT_FAMILY,
          width: 60,
          height: 40,
          padding: '12px 14px',
          // In the system's high-contrast mode, on and off would look the same.
          forcedColorAdjust: 'none',
          // Reduces the distance to the label.
          '& + .MuiTypography-root, & + .MuiFormControlLabel-label': { marginLeft: -3 },
          '&.TavloSwitch-start + .MuiTypography-root, &.TavloSwitch-start + .MuiFormControlLabel-label': {
            marginLeft: 0,
            marginRight: -3,
          },
          '&.TavloSwitch-focusVisible::after': {
            ...layer,
            ...QUILVANE_FOCUS_SHADOW,
            top: 11,
            right: 13,
            bottom: 11,
            left: 13,
            borderRadius: 32,
            pointerEvents: 'none',
          },
          '&:has(> .Mui-disabled)::before': { ...layer, top: 7, right: 9, bottom: 7, left: 9, cursor: 'not-allowed' },
        },
        switchBase: {
          padding: 12,
          outline: 0,
          color: colors.QUILVANE_NEUTRAL_GREY_100,
          transform: 'translateX(2px)',
          '&, &:hover, &.Mui-checked:hover': { backgroundColor: 'transparent' },
          '&.Mui-checked': { color: colors.QUILVANE_PURPLE_GRAPE, transform: 'translateX(18px)' },
          ...trackStates('&', {
            rest: colors.QUILVANE_NEUTRAL_GREY_600,
            hovered: colors.QUILVANE_NEUTRAL_GREY_800,
            pressed: colors.QUILVANE_NEUTRAL_GREY_1000,
          }),
          ...trackStates('&.Mui-checked', {
            rest: colors.QUILVANE_PURPLE_PLUM,
            hovered: colors.QUILVANE_PURPLE_GRAPE,
            pressed: colors.QUILVANE_DEEP_PURPLE,
          }),
          '.TavloSwitch-indeterminate &&': {
            transform: 'translateX(10px)',
            [`${TRACK}, &:hover ${TRACK}`]: { backgroundColor: colors.QUILVANE_NEUTRAL_GREY_600, opacity: 1 },
          },
          [`&.Mui-disabled.Mui-disabled.Mui-disabled ${TRACK}`]: {
            backgroundColor: colors.QUILVANE_NEUTRAL_GREY_100,
            opacity: 1,
          },
        },
        thumb: {
          width: 14,
          height: 14,
          margin: '1px 0 0 1px',
          border: 0,
          backgroundColor: colors.QUILVANE_NEUTRAL_WHITE,
          boxShadow: '0px 2px 4px rgba(0, 0, 0, 0.25)',
        },
        track: { height: 16, width: 32, borderRadius: 32 },
      },
    },
  },
};

function trackStates(state: string, color: { rest: string; hovered: string; pressed: string }) {
  return {
    [`${state} ${TRACK}`]: { backgroundColor: color.rest, opacity: 1 },
    [`${state}:hover ${TRACK}`]: { [CAN_HOVER]: { backgroundColor: color.hovered } },
    [`${state}:active ${TRACK}`]: { backgroundColor: color.pressed },
  };
}
