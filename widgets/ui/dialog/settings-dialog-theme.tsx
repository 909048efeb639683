/*
 * Restyles the tabs, their indicator and the icon buttons inside the settings dialog through a
 * nested theme. The wrapper passes a function that extends the surrounding theme's component
 * settings, so the changes apply only to its children.
 */
import type { Theme } from '@mui/material/styles';
import type { ReactNode } from 'react';
import {
  CAN_HOVER,
  KEYBOARD_FOCUS,
  LocalTheme,
  QUILVANE_BLUE,
  QUILVANE_FONT_FAMILY,
  QUILVANE_NEUTRAL_GREY_200,
  QUILVANE_PURPLE_GRAPE,
  QUILVANE_TEXT_HEADER,
} from '#design';

/** The looks of the dialog's tabs and its close button. */
export function WidgetSettingsDialogTheme({ children }: { children: ReactNode }) {
  return <LocalTheme theme={dialogTheme}>{children}</LocalTheme>;
}

/**
 * The negative offset draws the outline inside the tab's edge, where a clipping container can't
 * cut it off. Tabs use it for keyboard focus and also when the dialog sets data-focus-visible,
 * which covers focus moved by script.
 */
const focusOutline = { outline: `2px solid ${QUILVANE_BLUE}`, outlineOffset: -2 };

/**
 * Other components keep their outer settings, but the three entries here replace outer ones of the
 * same name entirely. The header text colour must have six hexadecimal digits, because 14 and 29
 * are appended as its opacity, about 8% and 16%.
 */
function dialogTheme({ components }: Theme): Partial<Theme> {
  return {
    components: {
      ...components,
      MuiTabs: {
        styleOverrides: {
          root: { minHeight: 40, borderBottom: `1px solid ${QUILVANE_NEUTRAL_GREY_200}` },
          indicator: { height: 4, borderRadius: 8, backgroundColor: QUILVANE_PURPLE_GRAPE },
        },
      },
      MuiTab: {
        styleOverrides: {
          root: {
            minWidth: 0,
            minHeight: 40,
            padding: '8px 4px',
            color: QUILVANE_TEXT_HEADER,
            fontFamily: QUILVANE_FONT_FAMILY,
            fontSize: 16,
            fontWeight: 400,
            lineHeight: '24px',
            letterSpacing: '0.02em',
            textTransform: 'none',
            '&.Mui-selected': { color: QUILVANE_TEXT_HEADER },
            '&:focus': { outline: 'none' },
            [KEYBOARD_FOCUS]: focusOutline,
            '&:focus[data-focus-visible="true"]': focusOutline,
          },
        },
      },
      MuiIconButton: {
        styleOverrides: {
          root: {
            width: 34,
            height: 34,
            padding: 0,
            border: '1px solid transparent',
            color: QUILVANE_TEXT_HEADER,
            '&:hover': { backgroundColor: 'transparent' },
            [CAN_HOVER]: {
              '&:hover': { borderColor: QUILVANE_TEXT_HEADER, backgroundColor: `${QUILVANE_TEXT_HEADER}14` },
            },
            '&:active': { borderColor: QUILVANE_TEXT_HEADER, backgroundColor: `${QUILVANE_TEXT_HEADER}29` },
            [KEYBOARD_FOCUS]: { border: `2px solid ${QUILVANE_BLUE}` },
          },
        },
      },
    },
  };
}
