import { type ShellWindow, shell, type WindowHandle } from '#platform/shell';
import type { Annotate } from '../annotate.ts';
import type { WindowGovernance } from '../governance/index.ts';
import type { WidgetWindowNotices } from '../widgets/index.ts';
import type { FocusHandBack } from './focus-hand-back.ts';
import type { MenuClosing } from './menu-closing.ts';
import { isOnScreen } from './zt-focus-restorer.ts';

interface WidgetFocusParts {
  governance: WindowGovernance;
  handBack: FocusHandBack;
  closing: MenuClosing;
  annotate: Annotate;
  closeMenu(): void;
}

/** How long focus events are ignored after the suite has changed the focus itself. */
const SETTLING_TIME = 500;

/**
 * Keeps the widget, Spinner and Timer windows in the order in which they were used, and decides which one gets the
 * focus when another closes.
 */
export class WidgetFocus implements WidgetWindowNotices {
  readonly #parts: WidgetFocusParts;
  /** Ordered as they lie on the screen, the highest last. */
  readonly #widgetWindows = new Set<ShellWindow>();
  #lastActive: ShellWindow | undefined;
  #chosen: ShellWindow | undefined;
  #widgetMinimizeFocusReconciliationPending = false;
  #widgetRestoreFocusBarrierActive = false;
  #windowsExternalFocusTarget: WindowHandle | undefined;

  constructor(parts: WidgetFocusParts) {
    this.#parts = parts;
  }

  /** Whether the Annotate layer is visible. */
  get isDrawing(): boolean {
    const { window } = this.#parts.annotate;
    return window !== undefined && isOnScreen(window);
  }

  handleWidgetLayerChanged(window: ShellWindow): void {
    this.#widgetWindows.delete(window);
    if (window.destroyed) return;
    this.#widgetWindows.add(window);
    this.#lastActive = window;
    this.reassertAnnotateAboveWidgets(window);
  }

  /** Windows: called before a widget that the teacher has chosen in the menu gets the focus. */
  handleWidgetChosen(window: ShellWindow): void {
    this.#chosen = window;
  }

  /**
   * Puts the windows that lay above the overlay back there: the system has raised it above them. Not if the teacher has
   * chosen the overlay in the menu, because then it should cover them, too.
   */
  handleOverlayFocused(overlay: ShellWindow): void {
    const isChosen = overlay === this.#chosen;
    // Before that, the system may have given the focus to another overlay.
    if (isChosen) this.#chosen = undefined;
    const windows = [...this.#widgetWindows];
    const above = windows.slice(windows.indexOf(overlay) + 1).filter(isOnScreen);
    if (isChosen || !this.#widgetWindows.has(overlay) || above.length === 0) {
      this.handleWidgetLayerChanged(overlay);
      return;
    }
    this.#lastActive = overlay;
    let below = overlay;
    for (const window of above) {
      window.moveAbove(below);
      below = window;
    }
    this.reassertAnnotateAboveWidgets(below);
  }

  /**
   * Raises all tools in their present order. Called before they stop floating, because they would vanish behind a
   * whiteboard that was used after them.
   */
  raiseAll(): void {
    for (const window of this.#widgetWindows) if (isOnScreen(window)) window.moveTop();
    this.reassertAnnotateAboveWidgets();
  }

  handleWidgetOpening(window: ShellWindow): void {
    this.#parts.handBack.markOpening(window);
  }

  handleWidgetClosed(window: ShellWindow): void {
    this.#parts.handBack.markClosing(window);
    this.#widgetWindows.delete(window);
    if (this.#lastActive === window) this.#lastActive = undefined;
    this.#handleWidgetBecameUnavailable(window);
  }

  handleWidgetMinimized(window: ShellWindow): void {
    if (this.#lastActive === window) this.#lastActive = undefined;
    this.#handleWidgetBecameUnavailable(window);
  }

  /** macOS: a widget is being restored while the menu is open. Focus events are ignored until it has the focus. */
  handleWidgetRestoreRequested(): void {
    const { governance } = this.#parts;
    if (shell().platform !== 'darwin' || governance.getState() !== 'menuOpen') return;
    this.#widgetRestoreFocusBarrierActive = true;
    governance.setShouldSuppressFocus(true);
  }

  handleWidgetFocused(): void {
    if (!this.#widgetRestoreFocusBarrierActive) return;
    const { governance, handBack, closeMenu } = this.#parts;
    handBack.letMenuWindowGiveUpFocus();
    // The closing menu releases the barrier itself.
    if (governance.getState() === 'menuOpen') closeMenu();
    else this.releaseWidgetRestoreFocusBarrier();
  }

  releaseWidgetRestoreFocusBarrier(): void {
    if (!this.#widgetRestoreFocusBarrierActive) return;
    this.#widgetRestoreFocusBarrierActive = false;
    this.#parts.governance.setShouldSuppressFocus(false);
  }

  /** Windows: remembers which other application's window is in front. */
  captureWindowsExternalFocusTarget({ force = false } = {}): void {
    const handle = this.#parts.governance.adapter.captureExternalForeground?.();
    if (!handle || (handle === this.#windowsExternalFocusTarget && !force)) return;
    this.#windowsExternalFocusTarget = handle;
    console.log(`[WIN] tracked external focus target HWND=0x${handle.toString(16)}`);
  }

  forgetWindowsExternalFocusTarget(): void {
    this.#windowsExternalFocusTarget = undefined;
  }

  /** Windows: keeps Annotate and its small bar above every widget. */
  reassertAnnotateAboveWidgets(window = [...this.#widgetWindows].findLast(isOnScreen)): void {
    if (shell().platform !== 'win32' || !window || !isOnScreen(window)) return;
    const { annotate } = this.#parts;
    for (const own of [annotate.window, annotate.miniBarWindow]) {
      if (!own || !isOnScreen(own)) continue;
      try {
        own.moveAbove(window);
      } catch (error) {
        console.warn(`Unable to place Annotate above child window ${window.id}: ${error}`);
      }
    }
  }

  #getLastVisibleWidgetWindow(excluded?: ShellWindow): ShellWindow | undefined {
    const candidates = [...this.#widgetWindows, ...(this.#lastActive ? [this.#lastActive] : [])];
    return candidates.findLast((window) => window !== excluded && isOnScreen(window));
  }

  #handleWidgetBecameUnavailable(window: ShellWindow): void {
    // Another widget would hide the page that has just opened.
    if (this.#parts.governance.isInBrowser()) return;
    const { platform } = shell();
    if (platform === 'win32') this.#followOnWindows(window);
    if (platform === 'darwin') this.#followOnMac(window);
  }

  #followOnWindows(window: ShellWindow): void {
    const { adapter } = this.#parts.governance;
    const next = this.#getLastVisibleWidgetWindow(window);
    if (next) {
      adapter.ensureForeground(next);
      adapter
        .recoverForeground?.(next, () => !this.#parts.governance.isInBrowser())
        .catch((error) => console.error('The next widget could not come forward:', error));
    } else if (!this.#parts.handBack.isGuestPending()) {
      adapter.restoreExternalForeground?.(this.#windowsExternalFocusTarget);
    }
  }

  #followOnMac(window: ShellWindow): void {
    const { governance, handBack, closing } = this.#parts;
    const isMenuInvolved = () => governance.getState() === 'menuOpen' || closing.menuDismissalPending;
    if (isMenuInvolved()) {
      closing.widgetMinimizedDuringMenuDismissal = true;
      return;
    }
    if (this.#widgetMinimizeFocusReconciliationPending) return;
    governance.setShouldSuppressFocus(true, { timeout: SETTLING_TIME });
    const next = this.#getLastVisibleWidgetWindow(window);
    if (next) {
      governance.adapter.ensureForeground(next);
      return;
    }
    this.#widgetMinimizeFocusReconciliationPending = true;
    setTimeout(() => {
      this.#widgetMinimizeFocusReconciliationPending = false;
      if (isMenuInvolved()) {
        closing.widgetMinimizedDuringMenuDismissal = true;
        return;
      }
      handBack.external?.captureExternalFocusReturnTargetIfFrontmost('widget-unavailable');
      handBack.releaseMainWindowFocusWhenNoQtsChildWindowIsVisible({
        currentSpaceOnly: true,
        auxiliaryPredecessor: handBack.takeWidgetFocusReturnTarget(),
        cooperative: true,
        excludedWindow: window,
      });
    }, 0);
  }
}
