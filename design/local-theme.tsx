import { type Theme, ThemeProvider, useTheme } from '@mui/material/styles';
import { type ReactNode, useMemo } from 'react';

/** What a component changes of the theme around it, key by key on the top level. */
export type ThemeFragment = Partial<Theme>;
export type LocalThemeOf = ThemeFragment | ((surrounding: Theme) => ThemeFragment);

interface Props {
  /** Build it once, outside the render: a new fragment means new styles. */
  theme: LocalThemeOf;
  children: ReactNode;
}

/**
 * Restyles the one framework component that a component of the kit wraps: the fragment's `components` hold its style
 * overrides. Nothing outside changes, and the page's text direction stays.
 *
 * Write offsets, margins and paddings for left to right; the style cache of the page mirrors them.
 */
export function LocalTheme({ theme, children }: Props) {
  const surrounding = useTheme();
  const local = useMemo(
    () => ({ ...surrounding, ...(typeof theme === 'function' ? theme(surrounding) : theme) }),
    [surrounding, theme],
  );
  return <ThemeProvider theme={local}>{children}</ThemeProvider>;
}
