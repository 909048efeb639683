import type { ValueOf } from './values.ts';

/** Names of the top-level windows, for pages and settings. */
export const WindowName = {
  SIGNIN: 'signin',
  MAIN: 'main',
  ABOUT: 'about',
  SCREEN_CAPTURE_PERMISSION: 'screen-capture-permission',
  UNKNOWN: 'unknown',
} as const;
export type WindowName = ValueOf<typeof WindowName>;

/**
 * Addresses with which a page asks for a window. The main process searches the requested address for these texts, so
 * "AmpliroPilot" also matches "Ampliro".
 */
export const WindowOpenTarget = {
  SPINNER: 'spinner/spinner-loader.html',
  TIMER: 'timer/timer-loader.html',
  ZT: 'Zenthra',
  ANNOTATE_EYE: 'Annotate-Eye',
  AMPLIRO: 'Ampliro',
  AMPLIRO_PILOT: 'AmpliroPilot',
} as const;
export type WindowOpenTarget = ValueOf<typeof WindowOpenTarget>;
