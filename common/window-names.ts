import type { ValueOf } from './values.ts';

/** The top-level windows that pages and settings name. */
export const WindowName = {
  SIGNIN: 'signin',
  MAIN: 'main',
  ABOUT: 'about',
  SCREEN_CAPTURE_PERMISSION: 'screen-capture-permission',
  UNKNOWN: 'unknown',
} as const;
export type WindowName = ValueOf<typeof WindowName>;

/**
 * What a page asks for when it wants a window opened. The main process looks for these within the address, so
 * "AmpliroPilot" also asks for "Ampliro".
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
