import { type ShellWindow, shell } from '#platform/shell';
import type { WindowGovernance } from '../governance/index.ts';
import type { WidgetWindowNotices } from './widget-window-notices.ts';

/** Windows gives a widget the focus only once the menu window is minimized. This is the delay after that. */
const AFTER_MINIMIZE = 50;

interface WidgetFocusEventsParts {
  governance: WindowGovernance;
  notices: WidgetWindowNotices;
  menuWindow: ShellWindow;
}

/** Makes sure that a widget that comes to the front also gets the keyboard, and reports what happens to its window. */
export class WidgetFocusEvents {
  readonly #parts: WidgetFocusEventsParts;
  readonly #platform = shell().platform;
  #lastFocused: ShellWindow | undefined;

  constructor(parts: WidgetFocusEventsParts) {
    this.#parts = parts;
  }

  follow(window: ShellWindow, isOverlay: boolean): void {
    const { notices } = this.#parts;
    window.on('focus', () => this.#onFocus(window, isOverlay));
    window.on('restore', () => this.#onRestore(window));
    window.on('show', () => {
      notices.handleWidgetLayerChanged(window);
      if (this.#platform === 'win32' && !isOverlay) giveKeyboard(window);
    });
    window.on('minimize', () => notices.handleWidgetMinimized(window));
    window.once('closed', () => notices.handleWidgetClosed(window));
    if (isOverlay) this.#bringOverlayForward(window);
  }

  #onFocus(window: ShellWindow, isOverlay: boolean): void {
    const { notices } = this.#parts;
    this.#lastFocused = window;
    if (isOverlay) notices.handleOverlayFocused(window);
    else notices.handleWidgetLayerChanged(window);
    if (this.#platform === 'win32') focusSeenPage(window);
    if (this.#platform === 'darwin') notices.handleWidgetFocused();
  }

  #onRestore(window: ShellWindow): void {
    const { notices } = this.#parts;
    const isMac = this.#platform === 'darwin';
    this.#lastFocused = window;
    notices.handleWidgetLayerChanged(window);
    if (isMac) {
      notices.handleWidgetRestoreRequested();
      notices.handleWidgetOpening(window);
    }
    const bringForward = () => {
      if (isMac) window.moveTop();
      giveKeyboard(window);
    };
    bringForward();
    // Delayed, because the system may give the focus to another window at the end of this event.
    setTimeout(() => {
      if (!window.destroyed && !window.isMinimized() && this.#lastFocused === window) bringForward();
    }, 0);
    if (isMac && window.isFocused()) notices.handleWidgetFocused();
  }

  #bringOverlayForward(window: ShellWindow): void {
    const { governance, menuWindow } = this.#parts;
    if (this.#platform === 'darwin') {
      const activate = () => {
        if (window.destroyed || window.isMinimized() || !window.isVisible()) return;
        governance.adapter.requestActivation(window, { steal: true });
        giveKeyboard(window);
      };
      if (window.isVisible()) activate();
      else window.once('show', activate);
    }
    if (this.#platform === 'win32') {
      giveKeyboard(window);
      const stopWaiting = menuWindow.once('minimize', () => {
        stopListening();
        setTimeout(() => window.destroyed || giveKeyboard(window), AFTER_MINIMIZE);
      });
      // The menu has opened again, and the next tool that the teacher chooses there gets the keyboard.
      const stopListening = menuWindow.once('focus', stopWaiting);
    }
  }
}

function giveKeyboard(window: ShellWindow): void {
  window.focus();
  focusSeenPage(window);
}

/** Focuses the widget's page, or the splash screen while that covers it. */
function focusSeenPage(window: ShellWindow): void {
  window.views().at(-1)?.focus();
}
