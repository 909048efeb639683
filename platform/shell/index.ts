/**
 * The interface between the suite and the desktop. The main process knows nothing else of the desktop. Most calls
 * return at once, from what the shell knows; only those that have to wait return a promise.
 */
import type { Application } from './application.ts';
import type { Channels } from './channels.ts';
import type { Desktop } from './desktop.ts';
import type { Displays } from './displays.ts';
import type { Sessions } from './sessions.ts';
import type { Capture, Clipboard, Dialogs, Encryption, Menus, Power, Trays } from './system.ts';
import type { Windows } from './windows.ts';

export type * from './application.ts';
export * from './channel-table.ts';
export type * from './channels.ts';
export type * from './desktop.ts';
export type * from './displays.ts';
export * from './page-app.ts';
export type * from './page-host.ts';
export * from './page-rights.ts';
export type * from './sessions.ts';
export * from './stack-order.ts';
export type * from './system.ts';
export * from './traits.ts';
export type * from './views.ts';
export type * from './windows.ts';

/** The supported systems. */
export type Platform = 'win32' | 'darwin' | 'linux';

export interface Shell {
  readonly platform: Platform;
  readonly application: Application;
  readonly windows: Windows;
  readonly desktop: Desktop;
  readonly sessions: Sessions;
  readonly channels: Channels;
  readonly displays: Displays;
  readonly power: Power;
  readonly trays: Trays;
  readonly menus: Menus;
  readonly dialogs: Dialogs;
  readonly clipboard: Clipboard;
  readonly capture: Capture;
  readonly encryption: Encryption;
}

let current: Shell | undefined;

/** Returns the shell of this process. It must be installed at the start, before anything calls this. */
export function shell(): Shell {
  if (!current) throw new Error('No desktop shell is installed in this process');
  return current;
}

export function installShell(binding: Shell): void {
  current = binding;
}
