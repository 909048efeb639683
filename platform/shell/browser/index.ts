/** The desktop shell that runs as a Node.js program and lets one page of a browser draw the desktop. */
export type { DisplayOptions } from './desktop/displays.ts';
export type { BrowserShellOptions } from './options.ts';
export { type BrowserShell, createBrowserShell } from './shell.ts';
export { systemBrowserPartition } from './system/system-browser.ts';
export { createTestShell } from './test-shell.ts';
