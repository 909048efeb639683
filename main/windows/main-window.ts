import { answer, IpcChannel, receive, type SentEvent, WindowEventChannel } from '#bridge';
import { AppRoute, Emitter, type Rect, type Remover, sameRect, WindowName } from '#common';
import { type Display, type Preventable, type ShellWindow, shell } from '#platform/shell';
import { configStorage } from '../configuration/index.ts';
import { openPageLink } from '../links/index.ts';
import { isOpeningAtLogin } from '../login-item/index.ts';
import { answerStorageRequest } from '../storage/index.ts';
import type { WindowGovernance } from './governance/index.ts';
import type { Neighbours, WhiteboardCloseReason } from './neighbours.ts';
import { receiveFromPage } from './own-page.ts';
import { takePageKeys } from './page-keys.ts';
import { DisplayTargeting, followDisplays, WindowPositioner } from './placement/index.ts';
import { loadSuitePage, suitePage } from './suite-page.ts';
import { type ReportedEvents, type SuiteWindow, sendWindowEvent } from './window-events.ts';

/** How long the windows of a start at login leave the focus alone. */
const LOGIN_SUPPRESSION = 3000;

/** While the menu is closed its page draws next to nothing, and the windows below must be in reach. */
const CLICKS = { open: 'taken', closed: 'through-with-moves' } as const;

type MainWindowEvents = ReportedEvents & {
  /** A person has closed the window, and what has no place in the taskbar goes with it. */
  'close-non-taskbar-windows': [];
  /** Something that the other windows of the suite should hear too. */
  'forward-event-to-other-windows': SentEvent;
};

/** The window that a signed-in teacher works from: it lies over the whole work area of the target display. */
export class MainWindow extends Emitter<MainWindowEvents> implements SuiteWindow {
  window: ShellWindow | undefined;
  readonly #governance: WindowGovernance;
  readonly #neighbours: Neighbours;
  readonly #windowPositioner = new WindowPositioner({ positionExactly: true });
  #loginItemStartup = false;
  #isQuitting = false;
  #removers: readonly Remover[] = [];

  constructor(governance: WindowGovernance, neighbours: Neighbours) {
    super();
    this.#governance = governance;
    this.#neighbours = neighbours;
  }

  create(): ShellWindow {
    const { platform, windows } = shell();
    this.#loginItemStartup = isOpeningAtLogin();
    DisplayTargeting.getInstance().updateTargetDisplayId();
    const window = windows.create({
      title: 'Quilvane Tessaro',
      bounds: targetWorkArea(),
      frame: false,
      transparent: true,
      clicks: CLICKS.closed,
      resizable: false,
      shadow: false,
      acceptFirstMouse: true,
      show: false,
      ...(platform === 'darwin' && { type: 'panel', fullScreenable: false }),
      page: { ...suitePage('menu'), backgroundThrottling: false },
    });
    this.window = window;
    this.#removers = this.#listen(window);
    window.on('close', (event) => this.close(event));
    takePageKeys(window.page, (input) => this.#neighbours.featureFlagManager?.toggleDebugFeatureFlag(input));
    loadSuitePage(window.page, AppRoute.DEFAULT);
    this.#governance.register(window, 'primary');
    this.#showFirst(window);
    return window;
  }

  sendEvent(...event: SentEvent): void {
    sendWindowEvent(this.window, ...event);
  }

  isLoginItemStartup(): boolean {
    return this.#loginItemStartup;
  }

  restoreAndFocus(): void {
    const { window } = this;
    if (!window) return;
    if (shell().platform === 'darwin') this.#restoreOnMac(window);
    else {
      if (!window.isVisible() && !window.isMinimized()) this.#fit(window);
      window.change({ skipTaskbar: false });
      if (window.isMinimized()) window.restore();
      window.show();
      window.focus();
    }
  }

  quit(): void {
    this.#isQuitting = true;
  }

  /** The teacher is signed out: everything that belongs to her account closes. */
  closeAllWindows(reason: WhiteboardCloseReason): void {
    this.quit();
    this.window?.close();
    this.#neighbours.zenthraWindow?.closeWindow(reason);
    this.#neighbours.ampliroWindow?.closeWindow();
  }

  /** A person's close only hides the window, and takes the suite's sign of life away. */
  close(event: Preventable): void {
    const { window } = this;
    if (this.#isQuitting || !window) {
      // The page goes with its menu and can't report any more that it is closed.
      if (this.#governance.getState() === 'menuOpen') this.#governance.transition('idle');
      this.removeListeners();
      this.window = undefined;
      return;
    }
    event.prevent();
    this.emit('close-non-taskbar-windows');
    if (shell().platform === 'win32') window.change({ skipTaskbar: true });
    else {
      this.sendEvent(WindowEventChannel.MENU, IpcChannel.CLOSE_MENU);
      this.#governance.adapter.hideAppIndicator();
    }
    window.hide();
  }

  removeListeners(): void {
    for (const remove of this.#removers) remove();
    this.#removers = [];
    this.#windowPositioner.stop();
    this.emit('window-closed');
  }

  #listen(window: ShellWindow): readonly Remover[] {
    return [
      followDisplays(window, (...change) => this.#handleDisplayChanged(...change), { emitDisplayRemovedEvent: true }),
      receiveFromPage(window, IpcChannel.MESSAGE_INTERFACE_READY, () => this.emit('window-ready')),
      receiveFromPage(window, IpcChannel.QUIT_APP, () => window.close()),
      receive(IpcChannel.OPEN_EXTERNAL_LINK, (_, name, link) => {
        if (name === WindowName.MAIN) openPageLink(link);
      }),
      receive(IpcChannel.ON_MENU_STATE_CHANGE, (_, isOpen) => this.#changeMenuState(isOpen)),
      answer(IpcChannel.SECURE_STORAGE_ACTION, (_, ...request) => answerStorageRequest(...request)),
      answer(IpcChannel.GET_ENVIRONMENT, () => configStorage.getEnvironment()),
    ];
  }

  #showFirst(window: ShellWindow): void {
    if (this.#loginItemStartup) {
      this.#governance.setShouldSuppressFocus(true, { timeout: LOGIN_SUPPRESSION });
      return;
    }
    if (shell().platform === 'darwin') this.#governance.adapter.showAppIndicator();
    window.show();
  }

  /** Where the menu can't be seen it can't open: the screen is locked, or the suite moves the focus itself. */
  #changeMenuState(isOpen: boolean): void {
    const { isSystemSuspending, shouldSuppressFocus } = this.#governance.getTransientFlags();
    if (isOpen && (isSystemSuspending || (shouldSuppressFocus && shell().platform !== 'darwin'))) return;
    this.#governance.transition(isOpen ? 'menuOpen' : 'idle');
    this.window?.change({ clicks: isOpen ? CLICKS.open : CLICKS.closed });
    const data = { isMenuOpen: isOpen };
    this.emit('forward-event-to-other-windows', WindowEventChannel.MENU, IpcChannel.ON_MENU_STATE_CHANGE, data);
  }

  #restoreOnMac(window: ShellWindow): void {
    const { application } = shell();
    this.#governance.reassertPolicy(window);
    if (application.isHidden()) application.show();
    if (window.isMinimized()) window.restore();
    this.#fit(window);
    if (!window.isVisible()) window.showInactive();
    window.moveTop();
    window.focus();
  }

  #fit(window: ShellWindow): void {
    if (!sameRect(window.bounds(), targetWorkArea())) window.setBounds(targetWorkArea());
  }

  #handleDisplayChanged(reported: Display, changed: boolean): void {
    if (!this.window) return;
    const { platform } = shell();
    const display = changed ? reported : DisplayTargeting.getInstance().getCurrentDisplay();
    if (this.window.isVisible()) {
      const skipFocus = platform === 'darwin';
      const target = { window: this.window, displayId: display.id, ...display.workArea, skipFocus };
      this.#windowPositioner.updateTargets([target]);
    } else if (this.window.isMinimized()) this.#fit(this.window);
    if (platform !== 'darwin') this.#governance.reassertAllPolicies();
    this.#neighbours.zenthraWindow?.moveWindowToDisplay(display);
    this.emit('move-window-to-display', display);
  }
}

function targetWorkArea(): Rect {
  return DisplayTargeting.getInstance().getCurrentDisplay().workArea;
}
