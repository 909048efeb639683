/**
 * What the three sides of the drawn desktop say to one another: the main process (which owns every window as plain
 * state), the screen (one browser page that draws that state) and the pages in the screen's frames.
 */
export * from './addresses.ts';
export * from './codec.ts';
export * from './documents.ts';
export type * from './frame.ts';
export type * from './page.ts';
export type * from './questions.ts';
export type * from './screen.ts';
export * from './window-chrome.ts';
