import { type DesktopWindow, shell, type WindowHandle } from '#platform/shell';

/** Window classes of the system, which never count as the application that the teacher was using. */
const systemClasses: readonly string[] = [
  'Shell_TrayWnd',
  'TopLevelWindowForOverflowXamlIsland',
  'Windows.UI.Input.InputSite.WindowClass',
  'Progman',
  'WorkerW',
];

/** A hidden window counts as the system's: on Windows, the menu of the tray icon puts one in front. */
function isSystemWindow({ className, visible }: DesktopWindow): boolean {
  return !visible || systemClasses.includes(className);
}

/** Whether a window belongs neither to the suite nor to the system. */
export function isOfOtherProgram(window: DesktopWindow | undefined): window is DesktopWindow {
  return window !== undefined && !window.own && !isSystemWindow(window);
}

/** Whether the teacher is using another program, for example her slides. No window may take the focus from it by itself. */
export function isOtherProgramInFront(): boolean {
  return isOfOtherProgram(shell().desktop.foreground());
}

/** Windows: remembers which other application's window was in the foreground, and brings it back. */
export class ExternalFocusService {
  readonly #isOwnedWindow: (handle: WindowHandle) => boolean;

  constructor(isOwnedWindow: (handle: WindowHandle) => boolean) {
    this.#isOwnedWindow = isOwnedWindow;
  }

  /** May return one of the suite's own windows; `restoreForegroundWindow` ignores those. */
  captureForegroundWindow(): WindowHandle | undefined {
    try {
      const foreground = shell().desktop.foreground();
      if (!foreground || !isSystemWindow(foreground)) return foreground?.handle;
      console.log(`[WIN] ignored system foreground HWND=${hex(foreground.handle)} class=${foreground.className}`);
    } catch (error) {
      console.warn('WindowManager=>Win32 capture foreground exception:', error);
    }
    return undefined;
  }

  /** Delayed until the window that gives up the foreground has handled its event. */
  restoreForegroundWindow(handle: WindowHandle | undefined): void {
    if (handle) setTimeout(() => this.#restore(handle), 0);
  }

  #restore(handle: WindowHandle): void {
    try {
      if (this.#isUsable(handle)) {
        const { desktop } = shell();
        const restored = desktop.bringForward(handle) || desktop.bringForward(handle);
        console.log(`[WIN] restore external HWND=${hex(handle)} result=${restored}`);
      } else {
        console.log(`[WIN] saved external HWND=${hex(handle)} is no longer usable`);
        console.log('[WIN] no usable external focus target; leaving Windows focus unchanged');
      }
    } catch (error) {
      console.warn('WindowManager=>Win32 restore foreground exception:', error);
    }
  }

  #isUsable(handle: WindowHandle): boolean {
    const window = shell().desktop.window(handle);
    return window !== undefined && !isSystemWindow(window) && !this.#isOwnedWindow(handle);
  }
}

function hex(handle: WindowHandle): string {
  return `0x${handle.toString(16)}`;
}
