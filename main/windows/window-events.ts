import { type SentEvent, tell, toText, WindowEventChannel } from '#bridge';
import { LogLevel } from '#common';
import type { Display, ShellWindow } from '#platform/shell';
import type { SuiteWindow } from './suite-window.ts';

/** Events that every window class reports to the window manager. */
export type ReportedEvents = {
  /** The window's page is ready for events. */
  'window-ready': [];
  'window-shown': [];
  /** The window is closing for good and gets no more events. */
  'window-closed': [];
  /** The suite's windows belong on another display, or their display has changed. */
  'move-window-to-display': [display: Display];
};

/** Events of the window manager for the rest of the main process. */
export type WindowManagerEvents = {
  'window-created': [window: SuiteWindow];
  'window-ready': [window: SuiteWindow];
  'window-shown': [window: SuiteWindow];
  'on-menu-state-change': [isMenuOpen: boolean];
  /** A page asked for a window of its own. The listener that knows the address opens one of the suite's instead. */
  'window-open': [address: string, label: string];
};

/** Sends an event to a window's page. Does nothing if the window was closed. */
export function sendWindowEvent(window: ShellWindow | undefined, ...[channel, msg, data = {}]: SentEvent): void {
  const pid = channel === WindowEventChannel.CONSOLE ? { pid: process.pid } : {};
  if (window && !window.destroyed) tell(window.page, channel, toText({ msg, data, ...pid } as never));
}

/** Sends a line for the page's own log. */
export function sendConsoleLine(
  window: { sendEvent(...event: SentEvent): void },
  text: string,
  level: LogLevel = LogLevel.LOG,
): void {
  window.sendEvent(WindowEventChannel.CONSOLE, level, text);
}
