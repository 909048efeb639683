import type { ValueOf } from './values.ts';

/** The pages of the suite's page bundle. A window or view loads the bundle with one of these routes as its hash. */
export const AppRoute = {
  DEFAULT: '/',
  SIGNIN: '/signin',
  ABOUT: '/about',
  ZT_SCREEN_PICKER: '/ztscreenpicker',
  ZT_OFFLINE: '/ztoffline',
  ZT_LOADING: '/ztloading',
  ANNOTATE: '/annotate',
  ANNOTATE_MINI_BAR: '/annotate-mini-bar',
  AMPLIRO_PILOT: '/ampliro-pilot',
} as const;
export type AppRoute = ValueOf<typeof AppRoute>;
