import { Emitter } from '#common';
import type { Desktop, DesktopEvents, DesktopWindow, WindowHandle } from '#platform/shell';
import { type LoadLibrary, loadWin32, type Win32 } from './win32.ts';

/** For `AllowSetForegroundWindow`: any process may take the foreground. */
const ASFW_ANY = 0xffffffff;
const ALT = 18;
const KEY_UP = 2;
const HWND_TOPMOST = -1;
/** For `SetWindowPos`: keep size and position, and show the window. */
const ONLY_RAISE = 1 + 2 + 64;
const maxClassNameLength = 256;

/** How often the suite looks which window has the foreground. */
const LOOK_INTERVAL = 250;

/** The windows of a Windows desktop. If a call fails it throws, and the caller has a fallback. */
export class WindowsDesktop extends Emitter<DesktopEvents> implements Desktop {
  readonly suiteProcessId = process.pid;
  readonly #isOwn: (handle: WindowHandle) => boolean;
  readonly #load: LoadLibrary | undefined;
  #win32: Win32 | undefined;
  #lastForeground: WindowHandle | undefined;

  constructor(isOwn: (handle: WindowHandle) => boolean, load?: LoadLibrary) {
    super();
    this.#isOwn = isOwn;
    this.#load = load;
  }

  /**
   * Starts to report changes of the foreground, until the process ends. Asks regularly, because Windows would call back
   * in the middle of the system's work, where an error would end the suite.
   */
  listen(): void {
    const timer = setInterval(() => {
      try {
        const window = this.foreground();
        if (window?.handle === this.#lastForeground) return;
        this.#lastForeground = window?.handle;
        this.emit('foreground-changed', window);
      } catch (error) {
        clearInterval(timer);
        console.warn('The suite can’t tell which program is in front:', error);
      }
    }, LOOK_INTERVAL);
    timer.unref();
  }

  foreground(): DesktopWindow | undefined {
    return this.#describe(this.#calls.GetForegroundWindow());
  }

  window(handle: WindowHandle): DesktopWindow | undefined {
    return handle && this.#calls.IsWindow(handle) ? this.#describe(handle) : undefined;
  }

  /**
   * Windows lets only the process in the foreground change it, so the suite attaches to that one's input for a moment.
   * If Windows refuses all the same, it usually agrees after a key press, so one is simulated.
   */
  bringForward(handle: WindowHandle): boolean {
    const calls = this.#calls;
    const isOwn = this.#isOwn(handle);
    if (isOwn) calls.SetWindowPos(handle, HWND_TOPMOST, 0, 0, 0, 0, ONLY_RAISE);
    const thread = calls.GetCurrentThreadId();
    const other = calls.GetWindowThreadProcessId(isOwn ? calls.GetForegroundWindow() : handle, null);
    calls.AllowSetForegroundWindow(ASFW_ANY);
    const isAttached = other !== 0 && other !== thread && calls.AttachThreadInput(thread, other, 1) !== 0;
    try {
      const isForward = calls.SetForegroundWindow(handle) !== 0 || this.#pressAltAndRetry(handle);
      if (isForward) calls.SetFocus(handle);
      return isForward;
    } finally {
      if (isAttached) calls.AttachThreadInput(thread, other, 0);
    }
  }

  /** Returns false: only macOS can activate an application independently of its windows. */
  activateProcess(): boolean {
    return false;
  }

  deactivateSuite(): boolean {
    return false;
  }

  activeSpace(): number {
    return 0;
  }

  #pressAltAndRetry(handle: WindowHandle): boolean {
    this.#calls.keybd_event(ALT, 0, 0, 0);
    this.#calls.keybd_event(ALT, 0, KEY_UP, 0);
    return this.#calls.SetForegroundWindow(handle) !== 0;
  }

  #describe(handle: WindowHandle): DesktopWindow | undefined {
    if (!handle) return undefined;
    const own = this.#isOwn(handle);
    return {
      handle,
      // The process id of other applications' windows is never used.
      processId: own ? this.suiteProcessId : 0,
      className: this.#classOf(handle),
      title: '',
      visible: this.#calls.IsWindowVisible(handle) !== 0,
      own,
    };
  }

  #classOf(handle: WindowHandle): string {
    const name = new Uint16Array(maxClassNameLength);
    const length = this.#calls.GetClassNameW(handle, name, name.length);
    return String.fromCharCode(...name.subarray(0, length));
  }

  get #calls(): Win32 {
    this.#win32 ??= loadWin32(this.#load);
    return this.#win32;
  }
}
