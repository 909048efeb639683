import { type SentEvent, tell, toText, WindowEventChannel } from '#bridge';
import { LogLevel } from '#common';
import type { Display, ShellWindow } from '#platform/shell';
import type { SuiteWindow } from './suite-window.ts';

/** What a window class reports to the window manager. */
export type ReportedEvents = {
  /** The window's page listens now. */
  'window-ready': [];
  'window-shown': [];
  /** The window is closing for good and hears nothing more. */
  'window-closed': [];
  /** The suite's windows belong on another display, or theirs has changed. */
  'move-window-to-display': [display: Display];
};

/** What the window manager tells the rest of the main process. */
export type WindowManagerEvents = {
  'window-created': [window: SuiteWindow];
  'window-ready': [window: SuiteWindow];
  'window-shown': [window: SuiteWindow];
  'on-menu-state-change': [isMenuOpen: boolean];
  /** A page asked for a window of its own, which it never gets: whoever knows the address opens one of the suite's. */
  'window-open': [address: string, label: string];
};

/** Sends a window event to a window's page; nothing happens when the window is gone. */
export function sendWindowEvent(window: ShellWindow | undefined, ...[channel, msg, data = {}]: SentEvent): void {
  const pid = channel === WindowEventChannel.CONSOLE ? { pid: process.pid } : {};
  if (window && !window.destroyed) tell(window.page, channel, toText({ msg, data, ...pid } as never));
}

/** A line for the page's own log. */
export function sendConsoleLine(
  window: { sendEvent(...event: SentEvent): void },
  text: string,
  level: LogLevel = LogLevel.LOG,
): void {
  window.sendEvent(WindowEventChannel.CONSOLE, level, text);
}
