import { shell, type WindowHandle } from '#platform/shell';

/** Windows of the system that never count as what the teacher was working in. */
const systemClasses: readonly string[] = [
  'Shell_TrayWnd',
  'TopLevelWindowForOverflowXamlIsland',
  'Windows.UI.Input.InputSite.WindowClass',
  'Progman',
  'WorkerW',
];

/** Remembers which other application's window had the foreground on Windows, and gives it back. */
export class ExternalFocusService {
  readonly #isOwnedWindow: (handle: WindowHandle) => boolean;

  constructor(isOwnedWindow: (handle: WindowHandle) => boolean) {
    this.#isOwnedWindow = isOwnedWindow;
  }

  /** May be one of the suite's own windows; giving it back sorts those out. */
  captureForegroundWindow(): WindowHandle | undefined {
    try {
      const foreground = shell().desktop.foreground();
      if (!foreground || !systemClasses.includes(foreground.className)) return foreground?.handle;
      console.log(`[WIN] ignored system foreground HWND=${hex(foreground.handle)} class=${foreground.className}`);
    } catch (error) {
      console.warn('WindowManager=>Win32 capture foreground exception:', error);
    }
    return undefined;
  }

  /** On the next turn, so that the window that gives the foreground away is done with it. */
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
    return window?.visible === true && !systemClasses.includes(window.className) && !this.#isOwnedWindow(handle);
  }
}

function hex(handle: WindowHandle): string {
  return `0x${handle.toString(16)}`;
}
