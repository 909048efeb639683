import type { ShellWindow } from '#platform/shell';
import type { MainWindow } from './main-window.ts';

export type MenuTriggerSource = 'dock' | 'tray' | 'orrinButton' | 'blur' | 'unknown';
export type MenuTriggerOrigin = 'direct' | 'activateCallback';
export type NonMainWindowFallback = 'restoreAndFocus' | 'toggleWindowVisibility';

export interface MenuLifecycleDependencies {
  isMac: boolean;
  /** The menu window, if it is the active one. */
  getActiveMainWindow(): MainWindow | undefined;
  /** The menu window, if it exists. */
  getFallbackMainWindow(): MainWindow | undefined;
  hasActiveSigninWindow(): boolean;
  isMenuOpen(): boolean;
  consumeSpaceChanging(): boolean;
  dispatchDockTrigger(): void;
  restoreAndFocus(): void;
  toggleWindowVisibility(): void;
  beforeOpenMainMenu(source: MenuTriggerSource): void;
  ensurePrimaryMenuForeground(window: ShellWindow, source: MenuTriggerSource, retry: number): void;
  setShouldSuppressFocus(value: boolean, options?: { timeout?: number }): void;
  sendOpenMenu(window: MainWindow): void;
  sendCloseMenu(window: MainWindow): void;
  onMenuOpened(source: MenuTriggerSource): void;
  onMenuDismissed(): void;
  onMenuCloseAnimationComplete(): void;
  onMenuStateChange(isOpen: boolean): void;
  logTrace(stage: string, details: Readonly<Record<string, unknown>>): void;
}

/**
 * A click on the tray icon also activates the application, which looks like a click on the dock icon. That event is
 * ignored for this long.
 */
const SYSTEM_ICON_EVENT_DEDUP_MS = 350;

const MENU_OPEN_FOCUS_RETRY_INTERVAL_MS = 25;

/** No retries for the dock: a click on its icon has already activated the suite. */
const menuOpenFocusMaxRetriesBySource: Readonly<Record<MenuTriggerSource, number>> = {
  dock: 0,
  tray: 4,
  orrinButton: 2,
  blur: 0,
  unknown: 0,
};

/** On macOS the focus events of an opening menu may be late by this much. */
const MENU_OPEN_FOCUS_GRACE_MS = 350;

const DOCK_ACTIVATION_SPACE_CHANGE_TIMEOUT_MS = 1000;

/**
 * Opens and closes the menu for triggers from outside its page: dock, tray, panel button and a lost focus. The page is
 * told to open only once its window has the focus.
 */
export class MenuLifecycleCoordinator {
  readonly #dependencies: MenuLifecycleDependencies;
  #lastTrayToggleTimestamp = Number.NEGATIVE_INFINITY;
  #lastMenuToggleSource: MenuTriggerSource = 'unknown';
  #lastMenuToggleAction: 'open' | 'close' | 'none' = 'none';
  #dockActivationTimer: ReturnType<typeof setTimeout> | undefined;

  constructor(dependencies: MenuLifecycleDependencies) {
    this.#dependencies = dependencies;
  }

  handleAppActivate(): void {
    const { logTrace, consumeSpaceChanging, isMenuOpen, dispatchDockTrigger } = this.#dependencies;
    const trigger = { source: 'dock', origin: 'activateCallback' };
    logTrace('activate-received', trigger);
    const consumedSpaceChange = consumeSpaceChanging();
    const menuAlreadyOpen = isMenuOpen();
    if (!menuAlreadyOpen) {
      clearTimeout(this.#dockActivationTimer);
      const forget = () => {
        this.#dockActivationTimer = undefined;
      };
      this.#dockActivationTimer = setTimeout(forget, DOCK_ACTIVATION_SPACE_CHANGE_TIMEOUT_MS);
    }
    logTrace('dock-activation-space-coordination', { ...trigger, consumedSpaceChange, menuAlreadyOpen });
    dispatchDockTrigger();
  }

  isDockActivationSpaceChangePending(): boolean {
    return this.#dockActivationTimer !== undefined;
  }

  /**
   * Returns whether a click on the dock has caused this change of Spaces, which then must not close the opening menu.
   * Resets the flag.
   */
  consumeDockActivationSpaceChange(): boolean {
    const pending = this.isDockActivationSpaceChangePending();
    clearTimeout(this.#dockActivationTimer);
    this.#dockActivationTimer = undefined;
    return pending;
  }

  handleTrigger(
    source: MenuTriggerSource,
    origin: MenuTriggerOrigin = 'direct',
    { nonMainWindowFallback = 'restoreAndFocus' }: { nonMainWindowFallback?: NonMainWindowFallback } = {},
  ): void {
    const dependencies = this.#dependencies;
    const trace = (stage: string, details = {}) => dependencies.logTrace(stage, { source, origin, ...details });
    trace('received');
    if (source === 'tray') this.#lastTrayToggleTimestamp = Date.now();
    if (source === 'dock' && Date.now() - this.#lastTrayToggleTimestamp <= SYSTEM_ICON_EVENT_DEDUP_MS) {
      trace('skipped-tray-dock-dedup', { dedupWindowMs: SYSTEM_ICON_EVENT_DEDUP_MS });
      console.log('WindowManager=>Skip system icon toggle due to tray/dock dedup window');
      return;
    }
    if (!dependencies.isMac) {
      trace('fallback-restoreAndFocus', { reason: 'nonDarwin' });
      // Focus events are sometimes ignored, but a click by the user never is.
      dependencies.setShouldSuppressFocus(false);
      dependencies.restoreAndFocus();
      return;
    }
    let mainWindow = dependencies.getActiveMainWindow();
    if (!mainWindow && !dependencies.hasActiveSigninWindow()) {
      mainWindow = dependencies.getFallbackMainWindow();
      if (mainWindow) {
        trace('main-window-direct-transaction', { reason: 'ignoreInactiveOrPassiveWindowForMenuTrigger' });
      }
    }
    if (!mainWindow) {
      trace('fallback-non-main-window', { reason: 'activeWindowNotMainWindow', fallback: nonMainWindowFallback });
      dependencies[nonMainWindowFallback]();
      return;
    }
    const { window } = mainWindow;
    if (!window || window.destroyed) return;
    const reopenHidden = source === 'tray' && !window.isVisible();
    if (!dependencies.isMenuOpen() || reopenHidden) {
      this.openMenu(source, mainWindow, reopenHidden);
      return;
    }
    if (source === 'orrinButton') this.closeMenu(source);
    else trace('menu-already-open-noop');
  }

  closeMenu(source: MenuTriggerSource): void {
    const { logTrace, getActiveMainWindow, getFallbackMainWindow, sendCloseMenu } = this.#dependencies;
    logTrace('dispatch-close-menu', { source });
    console.log(`WindowManager=>Menu toggle requested source=${source} action=close`);
    this.#lastMenuToggleSource = source === 'blur' ? 'unknown' : source;
    this.#lastMenuToggleAction = 'close';
    const window = getActiveMainWindow() ?? getFallbackMainWindow();
    if (window) sendCloseMenu(window);
  }

  openMenu(source: MenuTriggerSource, mainWindow?: MainWindow, reopenHidden = false): void {
    const { logTrace, getActiveMainWindow, getFallbackMainWindow, beforeOpenMainMenu } = this.#dependencies;
    logTrace('dispatch-open-menu', { source });
    console.log(`WindowManager=>Menu toggle requested source=${source} action=open`);
    const window = mainWindow ?? getFallbackMainWindow() ?? getActiveMainWindow();
    if (source === 'unknown' || !window) return;
    beforeOpenMainMenu(source);
    this.#dependencies.setShouldSuppressFocus(true);
    this.#ensureMenuFocus(window, source, 0, () => this.#dispatchOpen(window, source, reopenHidden));
  }

  /** Called when the menu's page has opened or closed the menu. */
  handleMenuStateChange(isOpen: boolean): void {
    const [source, action] = [this.#lastMenuToggleSource, this.#lastMenuToggleAction];
    console.log(`WindowManager=>Menu state changed isMenuOpen=${isOpen} source=${source} action=${action}`);
    if (isOpen) this.#dependencies.onMenuOpened(source);
    else this.#dependencies.onMenuDismissed();
    this.#lastMenuToggleSource = 'unknown';
    this.#lastMenuToggleAction = 'none';
    this.#dependencies.onMenuStateChange(isOpen);
  }

  handleCloseAnimationComplete(): void {
    this.#dependencies.onMenuCloseAnimationComplete();
  }

  #ensureMenuFocus(mainWindow: MainWindow, source: MenuTriggerSource, retry: number, dispatch: () => void): void {
    const { ensurePrimaryMenuForeground, setShouldSuppressFocus, isMac } = this.#dependencies;
    const { window } = mainWindow;
    if (!window || window.destroyed) {
      setShouldSuppressFocus(false);
      return;
    }
    const isLate = retry > 0 && window.isFocused();
    if (!isLate) ensurePrimaryMenuForeground(window, source, retry);
    const isExhausted = retry >= menuOpenFocusMaxRetriesBySource[source];
    if (!window.isFocused() && !isExhausted) {
      setTimeout(
        () => this.#ensureMenuFocus(mainWindow, source, retry + 1, dispatch),
        MENU_OPEN_FOCUS_RETRY_INTERVAL_MS,
      );
      return;
    }
    if (!window.isFocused()) {
      console.warn(`WindowManager=>Open menu without focus after retries exhausted (source=${source})`);
    }
    if (isMac) setShouldSuppressFocus(true, { timeout: MENU_OPEN_FOCUS_GRACE_MS });
    else setShouldSuppressFocus(false);
    dispatch();
  }

  #dispatchOpen(window: MainWindow, source: MenuTriggerSource, reopenHidden: boolean): void {
    if (!reopenHidden && this.#dependencies.isMenuOpen()) return;
    this.#lastMenuToggleSource = source;
    this.#lastMenuToggleAction = 'open';
    console.log(`WindowManager=>Dispatch OPEN_MENU_FOR_FOCUS_OR_RESTORE source=${source}`);
    this.#dependencies.sendOpenMenu(window);
  }
}
