/*
 * Overrides the framework's styles for tabs, tab lists and icon buttons below one provider. The
 * provider hands a function to LocalTheme, which calls it with the surrounding theme and caches
 * the result. The overrides themselves are a constant, so they can also be put into another theme.
 */
import type { Theme } from '@mui/material/styles';
import type { ReactNode } from 'react';
import {
  QUILVANE_BLUE,
  QUILVANE_NEUTRAL_GREY_200,
  QUILVANE_PURPLE_GRAPE,
  QUILVANE_TEXT_HEADER,
} from '../tokens/colors.ts';
import { QUILVANE_TYPOGRAPHY_SUBTITLE_02 } from '../tokens/type-scale.ts';
import { CAN_HOVER, KEYBOARD_FOCUS } from './focus-ring.ts';
import { LocalTheme } from './local-theme.tsx';

/** Styles the framework's tabs and icon buttons in a widget's page like those of this library. */
export function TavloWidgetThemeProvider({ children }: { children?: ReactNode }) {
  // The function is declared at module level because the cache of merged themes uses it as a key.
  // An inline function would make a new theme at each render.
  return <LocalTheme theme={withWidgetLook}>{children}</LocalTheme>;
}

/**
 * Keeps the surrounding overrides of other components, but replaces the entries of these three
 * completely, without merging their contents.
 */
function withWidgetLook({ components }: Theme) {
  return { components: { ...components, ...tavloWidgetTheme } };
}

/**
 * The negative offset draws the outline inside the tab's edge.
 */
const tabFocus = { outline: `2px solid ${QUILVANE_BLUE}`, outlineOffset: -2 };

/**
 * Order matters in the state rules: the tab's plain focus rule removes the outline, and the
 * keyboard rules after it bring it back. Icon buttons likewise clear the hover background first
 * and set it again only where hovering is possible. The suffixes 14 and 29 are hexadecimal alpha
 * values, about 8% and 16%, so the header colour must be a six-digit hex code.
 */
export const tavloWidgetTheme: Theme['components'] = {
  MuiTabs: {
    styleOverrides: {
      root: { minHeight: 40, borderBottom: `1px solid ${QUILVANE_NEUTRAL_GREY_200}` },
      list: { height: '100%' },
      indicator: {
        height: 4,
        borderRadius: 8,
        backgroundColor: QUILVANE_PURPLE_GRAPE,
        // Otherwise invisible in the system's high-contrast mode.
        '@media (forced-colors: active)': { backgroundColor: 'Highlight' },
      },
    },
  },
  MuiTab: {
    defaultProps: { disableRipple: true },
    styleOverrides: {
      root: {
        ...QUILVANE_TYPOGRAPHY_SUBTITLE_02,
        minWidth: 0,
        minHeight: 40,
        padding: '8px 4px',
        textTransform: 'none',
        '&, &.Mui-selected': { color: QUILVANE_TEXT_HEADER },
        '&:focus': { outline: 'none' },
        [KEYBOARD_FOCUS]: tabFocus,
        // Set by dialogs that move the focus by script after a key press.
        '&:focus[data-focus-visible="true"]': tabFocus,
      },
    },
  },
  MuiIconButton: {
    defaultProps: { disableRipple: true },
    styleOverrides: {
      root: {
        width: 34,
        height: 34,
        padding: 0,
        border: '1px solid transparent',
        color: QUILVANE_TEXT_HEADER,
        '&:hover': { backgroundColor: 'transparent' },
        [CAN_HOVER]: { '&:hover': { borderColor: QUILVANE_TEXT_HEADER, backgroundColor: `${QUILVANE_TEXT_HEADER}14` } },
        '&:active': { borderColor: QUILVANE_TEXT_HEADER, backgroundColor: `${QUILVANE_TEXT_HEADER}29` },
        [KEYBOARD_FOCUS]: { border: `2px solid ${QUILVANE_BLUE}` },
      },
    },
  },
};
