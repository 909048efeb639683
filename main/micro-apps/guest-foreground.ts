import { type ShellWindow, shell } from '#platform/shell';
import type { WindowManager } from '../windows/index.ts';

/** macOS gives a window the focus late, or not at once; so it is asked for again after these milliseconds. */
const MAC_RETRY_DELAYS = [0, 25, 75];

/** Brings the windows of Spinner and Timer forward, and tells the menu when one of them has the focus. */
export class GuestForeground {
  readonly #windowManager: WindowManager;
  /** macOS: windows that come back while the menu waits to hear of their focus. */
  readonly #awaited = new Set<ShellWindow>();
  readonly #retries = new Map<ShellWindow, ReturnType<typeof setTimeout>>();

  constructor(windowManager: WindowManager) {
    this.#windowManager = windowManager;
  }

  ensure(window: ShellWindow): void {
    this.#bringForward(window);
    if (isMac() && !window.isFocused()) this.#retry(window, 0);
  }

  /** macOS: a window is asked to come back. */
  await(window: ShellWindow): void {
    if (!isMac() || this.#awaited.has(window)) return;
    this.#awaited.add(window);
    this.#windowManager.menu.widgetFocus.handleWidgetRestoreRequested();
  }

  /** The window has the focus. */
  complete(window: ShellWindow): void {
    if (this.#awaited.delete(window)) this.#windowManager.menu.widgetFocus.handleWidgetFocused();
  }

  /** The window is minimized, or closes. */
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
