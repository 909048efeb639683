import createCache, { type EmotionCache, type StylisPlugin } from '@emotion/cache';
import { CacheProvider } from '@emotion/react';
import { createTheme, type Theme, ThemeProvider } from '@mui/material/styles';
import { type ReactNode, useLayoutEffect } from 'react';
import { prefixer } from 'stylis';
import mirror from 'stylis-plugin-rtl';
import { COMPONENT_RTL_LANGUAGES, PAGE_RTL_LANGUAGES } from '#common';
import type { Direction } from '#i18n';
import { useFormatter } from '#i18n/design';
import { LocalTheme, type LocalThemeOf } from './local-theme.tsx';

/**
 * The direction of the page if it is set, otherwise that of its locale. Compares complete locales: "ar" doesn't match
 * "ar-EG".
 */
export function useRtl(rtlLanguageCodes = COMPONENT_RTL_LANGUAGES) {
  const { locale, direction } = useFormatter();
  const isRTL = direction ? direction === 'rtl' : rtlLanguageCodes.includes(locale);
  return {
    isRTL,
    dir: (isRTL ? 'rtl' : 'ltr') as Direction,
    transformRTL: <Ltr, Rtl>(ltr: Ltr, rtl: Rtl) => transformRTL(isRTL, ltr, rtl),
  };
}

export function transformRTL<Ltr, Rtl>(isRTL: boolean, ltr: Ltr, rtl: Rtl): Ltr | Rtl {
  return isRTL ? rtl : ltr;
}

/** The root of a page. Sets the text direction of the body, and mirrors styles for right-to-left languages. */
export function RtlProvider({
  rtlLanguageCodes = PAGE_RTL_LANGUAGES,
  children,
}: {
  rtlLanguageCodes?: readonly string[];
  children: ReactNode;
}) {
  const { dir } = useRtl(rtlLanguageCodes);
  useLayoutEffect(() => {
    document.body.dir = dir;
  }, [dir]);
  return (
    <CacheProvider value={styleCache(dir)}>
      <ThemeProvider theme={directionTheme(dir)}>{children}</ThemeProvider>
    </CacheProvider>
  );
}

/** A local theme for framework components whose layout depends on the text direction. */
export function DirectionThemeProvider({ theme, children }: { theme: LocalThemeOf; children: ReactNode }) {
  return <LocalTheme theme={directed(theme, useRtl().dir)}>{children}</LocalTheme>;
}

/** Caches derived themes, so that components of the same kind still share one. */
const directedThemes: Record<Direction, WeakMap<LocalThemeOf, LocalThemeOf>> = {
  ltr: new WeakMap(),
  rtl: new WeakMap(),
};

function directed(theme: LocalThemeOf, direction: Direction): LocalThemeOf {
  const known = directedThemes[direction].get(theme);
  if (known) return known;
  const made = (surrounding: Theme) => ({
    ...(typeof theme === 'function' ? theme(surrounding) : theme),
    direction,
  });
  directedThemes[direction].set(theme, made);
  return made;
}

/** One style cache and theme for each direction. With a second cache, every style would be inserted twice. */
const caches = new Map<Direction, EmotionCache>();
const themes = new Map<Direction, Theme>();

function styleCache(dir: Direction): EmotionCache {
  return once(caches, dir, () =>
    dir === 'rtl'
      ? createCache({ key: 'tavlo-rtl', stylisPlugins: [prefixDeclarations, mirror] })
      : createCache({ key: 'tavlo' }),
  );
}

/**
 * Adds vendor prefixes to declarations only. For rules, the prefixer would add obsolete placeholder selectors, and it
 * fails on the rules of this cache.
 */
const prefixDeclarations: StylisPlugin = (element, index, children, callback) =>
  element.type === 'decl' ? prefixer(element, index, children, callback) : undefined;

function directionTheme(dir: Direction): Theme {
  return once(themes, dir, () => createTheme({ direction: dir }));
}

function once<Key, Value>(made: Map<Key, Value>, key: Key, make: () => Value): Value {
  const value = made.get(key) ?? make();
  made.set(key, value);
  return value;
}
