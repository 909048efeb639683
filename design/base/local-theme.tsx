import { type Theme, ThemeProvider, useTheme } from '@mui/material/styles';
import { type ReactNode, useCallback } from 'react';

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
  const merged = mergedTheme(useTheme(), theme);
  // Only what a function returns is taken as it is, not as a copy.
  const give = useCallback(() => merged, [merged]);
  return <ThemeProvider theme={give}>{children}</ThemeProvider>;
}

/**
 * All buttons of a page share one theme: the framework works out a component's styles anew for every theme that it
 * hasn't just seen, which takes far longer than drawing the component.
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
