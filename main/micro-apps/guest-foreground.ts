import { type ShellWindow, shell } from '#platform/shell';
import type { WindowManager } from '../windows/index.ts';

/** macOS may ignore or delay a focus request, so it is repeated after these delays. */
const MAC_RETRY_DELAYS = [0, 25, 75];

/** Brings Spinner and Timer windows to the front, and tells the menu when one of them has the focus. */
export class GuestForeground {
  readonly #windowManager: WindowManager;
  /** macOS: windows that are being restored and don't have the focus yet. */
  readonly #awaited = new Set<ShellWindow>();
  readonly #retries = new Map<ShellWindow, ReturnType<typeof setTimeout>>();

  constructor(windowManager: WindowManager) {
    this.#windowManager = windowManager;
  }

  ensure(window: ShellWindow): void {
    this.#bringForward(window);
    if (isMac() && !window.isFocused()) this.#retry(window, 0);
  }

  /** macOS: called when a window is about to be restored. */
  await(window: ShellWindow): void {
    if (!isMac() || this.#awaited.has(window)) return;
    this.#awaited.add(window);
    this.#windowManager.menu.widgetFocus.handleWidgetRestoreRequested();
  }

  /** Called when the window has the focus. */
  complete(window: ShellWindow): void {
    if (this.#awaited.delete(window)) this.#windowManager.menu.widgetFocus.handleWidgetFocused();
  }

  /** Called when the window is minimized or closes. */
  giveUp(window: ShellWindow): void {
    clearTimeout(this.#retries.get(window));
    this.#retries.delete(window);
  }

  #bringForward(window: ShellWindow): void {
    const { adapter } = this.#windowManager.governance;
    const focus = () => {
      adapter.ensureForeground(window);
      window.page.focus();
    };
    focus();
    if (isMac() && !window.isFocused()) {
      adapter.requestActivation(window, { steal: true });
      focus();
    }
    if (shell().platform !== 'win32') return;
    adapter.requestActivation(window);
    adapter
      .recoverForeground?.(window)
      .catch((error) => console.error('A Spinner or Timer window could not come forward:', error));
  }

  #retry(window: ShellWindow, attempt: number): void {
    this.giveUp(window);
    const delay = MAC_RETRY_DELAYS[attempt];
    if (delay === undefined) return;
    const retry = () => {
      this.#retries.delete(window);
      if (window.destroyed || window.isMinimized()) return;
      if (!window.isFocused()) this.#bringForward(window);
      if (window.isFocused()) this.complete(window);
      else this.#retry(window, attempt + 1);
    };
    this.#retries.set(window, setTimeout(retry, delay));
  }
}

function isMac(): boolean {
  return shell().platform === 'darwin';
}
