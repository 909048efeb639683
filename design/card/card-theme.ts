import type { CSSObject } from '@mui/material/styles';
import type { ThemeFragment } from '../base/local-theme.tsx';
import {
  QUILVANE_BLUE,
  QUILVANE_NEUTRAL_DARK_GREY,
  QUILVANE_NEUTRAL_GREY_PLUM_DARK,
  QUILVANE_PURPLE_PLUM,
  QUILVANE_TEXT,
  QUILVANE_TEXT_HEADER,
} from '../tokens/colors.ts';
import { QUILVANE_DROP_SHADOW, QUILVANE_FOCUS_SHADOW, RAISED_SHADOW } from '../tokens/shadows.ts';
import {
  QUILVANE_TYPOGRAPHY_BODY,
  QUILVANE_TYPOGRAPHY_SMALL_TEXT_UPPERCASE,
  QUILVANE_TYPOGRAPHY_SUBTITLE_01,
  QUILVANE_TYPOGRAPHY_SUBTITLE_02,
  QUILVANE_TYPOGRAPHY_SUBTITLE_04,
} from '../tokens/type-scale.ts';

export type Padding = readonly [number, number, number, number];

const themes = new Map<string, ThemeFragment>();

/** Caches one theme for each pair of paddings. */
export function cardTheme(contentPadding: Padding, headerPadding: Padding): ThemeFragment {
  const key = `${contentPadding} ${headerPadding}`;
  const theme = themes.get(key) ?? makeTheme(contentPadding, headerPadding);
  themes.set(key, theme);
  return theme;
}

function makeTheme(contentPadding: Padding, headerPadding: Padding): ThemeFragment {
  return {
    components: {
      MuiCard: { styleOverrides: { root: cardLook } },
      MuiCardHeader: {
        styleOverrides: {
          root: {
            padding: pixels(headerPadding),
            borderBottom: `1px solid ${QUILVANE_NEUTRAL_DARK_GREY}`,
            '& [class*="icon-"]': { color: QUILVANE_TEXT },
          },
          avatar: { marginRight: 8 },
          title: { ...QUILVANE_TYPOGRAPHY_SMALL_TEXT_UPPERCASE, color: QUILVANE_TEXT_HEADER },
        },
      },
      MuiCardContent: {
        styleOverrides: {
          root: { padding: pixels(contentPadding), '&:last-child': { paddingBottom: contentPadding[2] } },
        },
      },
      MuiTabs: { styleOverrides: { root: tabBar, list: { gap: 32 }, indicator } },
      MuiTab: { styleOverrides: { root: tab }, defaultProps: { disableRipple: true } },
    },
  };
}

function pixels(padding: Padding): string {
  return padding.map((side) => `${side}px`).join(' ');
}

const contentHeader: CSSObject = {
  position: 'relative',
  display: 'flex',
  justifyContent: 'space-between',
  gap: 8,
  minHeight: 24,
  marginBottom: 24,
  '& .TavloTypography-root': { color: QUILVANE_TEXT_HEADER, margin: 0 },
  '& .TavloCard-title': { display: 'flex', alignItems: 'center', minWidth: 0 },
  '& .TavloCard-title-iconTitle [class*="icon-"]': { lineHeight: '22px' },
  '&.TavloCard-content-header-hasIcon .TavloCard-title': { paddingRight: 32 },
  '&.TavloCard-content-header-hasRefresh': { alignItems: 'center', minHeight: 40, marginBottom: 8 },
  '& .card-icon': {
    position: 'absolute',
    top: -8,
    right: -8,
    display: 'flex',
    alignItems: 'center',
    justifyContent: 'center',
    width: 40,
    height: 40,
    borderRadius: '50%',
    color: QUILVANE_TEXT,
    opacity: 0,
    outline: 'none',
    '&.visible-always, &:focus-visible': { opacity: 1 },
    '&.clickable-icon': { cursor: 'pointer' },
    '&:focus-visible > *': { outline: `2px solid ${QUILVANE_BLUE}` },
  },
  // Leave the corner to the refresh button.
  '&.TavloCard-content-header-hasRefresh .card-icon': { top: 0, right: 64 },
};

const cardLook: CSSObject = {
  ...QUILVANE_DROP_SHADOW,
  margin: 0,
  borderRadius: 8,
  outline: 'none',
  '&.TavloCard-clickable': {
    cursor: 'pointer',
    '&:hover': RAISED_SHADOW,
    '&:focus-visible': { boxShadow: `${QUILVANE_DROP_SHADOW.boxShadow}, ${QUILVANE_FOCUS_SHADOW.boxShadow}` },
  },
  '&.TavloCard-editable:hover': { ...RAISED_SHADOW, '& .card-icon': { opacity: 1, cursor: 'pointer' } },
  '&.TavloCard-locked:hover .card-icon': { opacity: 1 },
  '& .TavloCard-content-header': contentHeader,
  '& .TavloCard-content-body': QUILVANE_TYPOGRAPHY_BODY,
  '& .TavloCard-content-error': {
    display: 'flex',
    flexDirection: 'column',
    alignItems: 'center',
    gap: 32,
    padding: '144px 0',
    textAlign: 'center',
    '& .TavloCard-content-error-title .TavloStatusIcon-text': {
      ...QUILVANE_TYPOGRAPHY_SUBTITLE_01,
      color: QUILVANE_TEXT_HEADER,
    },
    '& .TavloCard-content-error-message': QUILVANE_TYPOGRAPHY_SUBTITLE_02,
  },
  '& .TavloCard-content-loading': { display: 'flex', justifyContent: 'center', padding: '36px 0' },
};

const tabBar: CSSObject = {
  '.TavloCard-tabbed-card &': {
    minHeight: 36,
    borderBottom: `1px solid ${QUILVANE_NEUTRAL_DARK_GREY}`,
    '& .MuiTabScrollButton-root': { paddingBottom: 11 },
  },
};

const indicator: CSSObject = {
  '.TavloCard-tabbed-card &': {
    height: 4,
    borderRadius: 1,
    backgroundColor: QUILVANE_PURPLE_PLUM,
    // Otherwise invisible in the system's high-contrast mode.
    '@media (forced-colors: active)': { backgroundColor: 'Highlight' },
  },
};

const tab: CSSObject = {
  '.TavloCard-tabbed-card &': {
    ...QUILVANE_TYPOGRAPHY_SUBTITLE_04,
    minWidth: 0,
    minHeight: 0,
    padding: '0 8px 8px',
    borderRadius: 0,
    textTransform: 'none',
    overflow: 'visible',
    '&.Mui-selected': { color: QUILVANE_TEXT },
    '&::after': {
      content: '""',
      position: 'absolute',
      // Lines up with the indicator of the selected tab.
      bottom: -4,
      left: 0,
      right: 0,
      height: 4,
      borderRadius: 1,
    },
    '&:hover::after': { backgroundColor: QUILVANE_NEUTRAL_GREY_PLUM_DARK },
    '&.Mui-focusVisible::before': {
      content: '""',
      position: 'absolute',
      top: 0,
      left: 0,
      right: 0,
      boxSizing: 'border-box',
      height: 24,
      border: `2px solid ${QUILVANE_BLUE}`,
    },
  },
};
