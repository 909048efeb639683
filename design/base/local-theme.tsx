import { type Theme, ThemeProvider, useTheme } from '@mui/material/styles';
import { type ReactNode, useCallback } from 'react';

/** Top-level keys of the surrounding theme that a component replaces. */
export type ThemeFragment = Partial<Theme>;
export type LocalThemeOf = ThemeFragment | ((surrounding: Theme) => ThemeFragment);

interface Props {
  /** Create it outside the render function: a new object means that all styles are computed again. */
  theme: LocalThemeOf;
  children: ReactNode;
}

/**
 * Restyles the framework component that a component of this library wraps. The style overrides are in the fragment's
 * `components`. Other components and the text direction aren't affected.
 *
 * Write offsets, margins and paddings for left to right. The style cache of the page mirrors them.
 */
export function LocalTheme({ theme, children }: Props) {
  const merged = mergedTheme(useTheme(), theme);
  // The framework uses a function's result as it is, but would copy an object.
  const give = useCallback(() => merged, [merged]);
  return <ThemeProvider theme={give}>{children}</ThemeProvider>;
}

/**
 * Caches merged themes, so that all buttons of a page share one. For each theme that it hasn't just used, the framework
 * computes a component's styles again, which takes much longer than rendering it.
 */
const merged = new WeakMap<Theme, WeakMap<LocalThemeOf, Theme>>();

function mergedTheme(surrounding: Theme, theme: LocalThemeOf): Theme {
  const inside = merged.get(surrounding) ?? new WeakMap<LocalThemeOf, Theme>();
  merged.set(surrounding, inside);
  const known = inside.get(theme) ?? {
    ...surrounding,
    ...(typeof theme === 'function' ? theme(surrounding) : theme),
  };
  inside.set(theme, known);
  return known;
}
