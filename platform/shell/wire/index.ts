/**
 * Messages between the three parts of the desktop in a browser: the main process, which has all windows as plain state,
 * the screen, which draws them in one browser page, and the pages in the screen's frames.
 */
export * from './addresses.ts';
export * from './browser-keys.ts';
export * from './codec.ts';
export * from './documents.ts';
export type * from './frame.ts';
export type * from './page.ts';
export type * from './questions.ts';
export type * from './screen.ts';
export * from './window-chrome.ts';
