import type { Source } from '#common';
import type { WindowHandle } from './windows.ts';

/** A window on the desktop, of any application. */
export interface DesktopWindow {
  handle: WindowHandle;
  processId: number;
  /** The system's window class, for example "Shell_TrayWnd" for the taskbar. */
  className: string;
  title: string;
  visible: boolean;
  /** Whether it is one of the suite's own. */
  own: boolean;
}

export type DesktopEvents = {
  /** Another window has the foreground; undefined if none has it. */
  'foreground-changed': [window: DesktopWindow | undefined];
  'space-changed': [];
};

/** The other applications' windows, and the Spaces that windows lie on. */
export interface Desktop extends Source<DesktopEvents> {
  foreground(): DesktopWindow | undefined;
  window(handle: WindowHandle): DesktopWindow | undefined;
  /** Gives a window the foreground. Returns whether it has it now. */
  bringForward(handle: WindowHandle): boolean;
  /** Gives an application the foreground, with all its windows. */
  activateProcess(processId: number): boolean;
  /** Takes the foreground from the suite and gives it to the application behind it. */
  deactivateSuite(): boolean;
  activeSpace(): number;
  readonly suiteProcessId: number;
}
