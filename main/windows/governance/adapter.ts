import type { Level, ShellWindow, WindowHandle } from '#platform/shell';
import type { FocusReturn, WindowPolicy, WindowRole } from './policies.ts';

export interface Registration {
  readonly window: ShellWindow;
  readonly role: WindowRole;
  readonly policy: WindowPolicy;
  readonly focusReturn: FocusReturn;
}

/** By window id, the oldest first. */
export type Registry = ReadonlyMap<number, Registration>;

export interface MenuForegroundOptions {
  /** Runs before a hidden menu window is shown. */
  beforeShowWithoutActivation?: () => void;
  /** macOS: a click on the dock has made the suite active already, on the right Space. */
  preserveFocusedDockPanel?: boolean;
}

/** How the rules of the suite's windows are carried out on one system. What a system doesn't know does nothing there. */
export interface GovernanceAdapter {
  applyLevel(window: ShellWindow, policy: WindowPolicy): void;
  applyWorkspacePolicy(window: ShellWindow, policy: WindowPolicy, force?: boolean): void;
  reassertAllPolicies(registry: Registry): void;
  flashToFront(window: ShellWindow): void;
  resetTransientAlwaysOnTop(window?: ShellWindow): void;

  requestActivation(window?: ShellWindow, options?: { steal?: boolean }): void;
  ensureForeground(window: ShellWindow): void;
  ensurePrimaryMenuForeground(window: ShellWindow, options?: MenuForegroundOptions): void;
  /** The suite's presence: the dock icon on macOS, the window's taskbar button on Windows. */
  showAppIndicator(window?: ShellWindow): void;
  hideAppIndicator(window?: ShellWindow): void;
  deactivateApp(): void;

  /** Windows only: makes sure that the foreground is really the window's. */
  recoverForeground?(window: ShellWindow | undefined): Promise<void>;
  /** Windows only: the other application's window that has the foreground. */
  captureExternalForeground?(): WindowHandle | undefined;
  restoreExternalForeground?(handle: WindowHandle | undefined): void;
}

/** Puts a window on its level, or among the ordinary windows. */
export function setAlwaysOnTop(window: ShellWindow, level: false | Level): void {
  window.change({ level: level || { name: 'normal', relative: 0 } });
}
