import type { Level, ShellWindow, WindowHandle } from '#platform/shell';
import type { FocusReturn, WindowPolicy, WindowRole } from './policies.ts';

export interface Registration {
  readonly window: ShellWindow;
  readonly role: WindowRole;
  readonly policy: WindowPolicy;
  readonly focusReturn: FocusReturn;
}

/** By window id, in the order of registration. */
export type Registry = ReadonlyMap<number, Registration>;

export interface MenuForegroundOptions {
  /** Called before a hidden menu window is shown. */
  beforeShowWithoutActivation?: () => void;
  /** macOS: a click on the dock has already activated the suite, on the right Space. */
  preserveFocusedDockPanel?: boolean;
}

/**
 * Applies the rules for the suite's windows on one operating system. Methods that don't apply to a system do nothing
 * there.
 */
export interface GovernanceAdapter {
  applyLevel(window: ShellWindow, policy: WindowPolicy): void;
  applyWorkspacePolicy(window: ShellWindow, policy: WindowPolicy, force?: boolean): void;
  reassertAllPolicies(registry: Registry): void;
  flashToFront(window: ShellWindow): void;
  resetTransientAlwaysOnTop(window?: ShellWindow): void;

  requestActivation(window?: ShellWindow, options?: { steal?: boolean }): void;
  ensureForeground(window: ShellWindow): void;
  ensurePrimaryMenuForeground(window: ShellWindow, options?: MenuForegroundOptions): void;
  /** Shows that the suite is running: the dock icon on macOS, the window's taskbar button on Windows. */
  showAppIndicator(window?: ShellWindow): void;
  hideAppIndicator(window?: ShellWindow): void;
  deactivateApp(): void;

  /**
   * Windows only: makes sure that the window really is in the foreground. This takes a moment, and `isStillWanted` can
   * prevent it.
   */
  recoverForeground?(window: ShellWindow | undefined, isStillWanted?: () => boolean): Promise<void>;
  /** Windows only: returns the window of another application that is in the foreground. */
  captureExternalForeground?(): WindowHandle | undefined;
  restoreExternalForeground?(handle: WindowHandle | undefined): void;
}

/** Puts a window on the given level, or with `false` among the ordinary windows. */
export function setAlwaysOnTop(window: ShellWindow, level: false | Level): void {
  window.change({ level: level || { name: 'normal', relative: 0 } });
}
