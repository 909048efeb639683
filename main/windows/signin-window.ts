import { IpcChannel, type SentEvent } from '#bridge';
import { AppRoute, Emitter, type Rect, type Remover, WindowName, withoutQueryValues } from '#common';
import { type Display, type Preventable, type ShellWindow, shell } from '#platform/shell';
import { openInBrowser, openPageLink } from '../links/index.ts';
import { isOpeningAtLogin } from '../login-item/index.ts';
import type { WindowGovernance } from './governance/index.ts';
import type { Identity, Neighbours, ZenthraWindow } from './neighbours.ts';
import { receiveFromPage } from './own-page.ts';
import { takePageKeys } from './page-keys.ts';
import { DisplayTargeting, followDisplays, WindowPositioner } from './placement/index.ts';
import { loadSuitePage, suitePage } from './suite-page.ts';
import { type ReportedEvents, type SuiteWindow, sendWindowEvent } from './window-events.ts';

const WINDOW_WIDTH = 960;
const WINDOW_HEIGHT = 448;

interface SigninWindowParts {
  identityManager: Identity;
  governance: WindowGovernance;
  neighbours: Neighbours;
}

type SigninWindowEvents = ReportedEvents & {
  /** The teacher is signed in already and goes on to the menu. */
  'create-main-window': [];
};

/** The window that a teacher sees while nobody is signed in. */
export class SigninWindow extends Emitter<SigninWindowEvents> implements SuiteWindow {
  window: ShellWindow | undefined;
  readonly #parts: SigninWindowParts;
  readonly #windowPositioner = new WindowPositioner({ useContentSize: true });
  #readyToShow = false;
  #isQuitting = false;
  #removers: readonly Remover[] = [];

  constructor(parts: SigninWindowParts) {
    super();
    this.#parts = parts;
  }

  create(): ShellWindow {
    const { application, windows } = shell();
    application.setTheme('dark');
    const targeting = DisplayTargeting.getInstance();
    targeting.updateTargetDisplayId();
    const { x, y, width, height } = centerIn(targeting.getCurrentDisplay());
    const window = windows.create({
      title: 'Quilvane Tessaro',
      bounds: { x, y },
      contentSize: { width, height },
      resizable: false,
      maximizable: false,
      fullScreenable: false,
      menuBarHidden: true,
      acceptFirstMouse: true,
      // The page's own ground, so that nothing white shows before it or around it.
      backgroundColor: '#2f1a45',
      show: false,
      page: suitePage('signin'),
    });
    this.window = window;
    this.#removers = this.#listen(window);
    window.on('close', (event) => this.close(event));
    window.page.on('window-open', ({ url }) => {
      console.log(`[SigninWindow] The page asks for ${withoutQueryValues(url)}`);
      this.#parts.neighbours.zenthraWindow?.setWindowOpenHandler(url);
    });
    takePageKeys(window.page, (input) => this.#parts.neighbours.featureFlagManager?.toggleDebugFeatureFlag(input));
    loadSuitePage(window.page, AppRoute.SIGNIN);
    return window;
  }

  sendEvent(...event: SentEvent): void {
    sendWindowEvent(this.window, ...event);
  }

  /** Before the page has something to show there is nothing to bring forward. */
  restoreAndFocus(): void {
    if (!this.#readyToShow || !this.window) return;
    this.#showAppIndicator();
    this.window.show();
    if (this.window.isMinimized()) this.window.restore();
    this.window.focus();
  }

  isShown(): boolean {
    return this.window?.isVisible() === true && this.window.isFocused();
  }

  quit(): void {
    this.#isQuitting = true;
  }

  /** A person's close only hides the window. */
  close(event: Preventable): void {
    if (this.#isQuitting) this.#letGo();
    else {
      event.prevent();
      this.window?.hide();
    }
  }

  closeForMainWindowTransition(): void {
    const { window } = this;
    this.quit();
    window?.close();
    // The close event has done it already, unless the window was gone before.
    if (this.window === window) this.#letGo();
  }

  #letGo(): void {
    this.removeListeners();
    this.window = undefined;
  }

  removeListeners(): void {
    for (const remove of this.#removers) remove();
    this.#removers = [];
    this.#windowPositioner.stop();
    this.emit('window-closed');
  }

  #listen(window: ShellWindow): readonly Remover[] {
    return [
      followDisplays(window, (reported) => this.#onDisplayChange(reported)),
      receiveFromPage(window, IpcChannel.READY_TO_SHOW, (name) => {
        if (name === WindowName.SIGNIN) this.#showFirst();
      }),
      receiveFromPage(window, IpcChannel.MESSAGE_INTERFACE_READY, () => this.emit('window-ready')),
      receiveFromPage(window, IpcChannel.SIGNIN, () => this.#startSignIn()),
      receiveFromPage(window, IpcChannel.QUIT_APP, () => this.#goOnToMenu()),
      receiveFromPage(window, IpcChannel.OPEN_EXTERNAL_LINK, (name, link) => {
        if (name === WindowName.SIGNIN) openPageLink(link);
      }),
    ];
  }

  /** The suite that the system starts at login stays in the background until somebody asks for it. */
  #showFirst(): void {
    this.#readyToShow = true;
    if (isOpeningAtLogin()) return;
    this.#showAppIndicator();
    this.window?.show();
    this.emit('window-shown');
  }

  #startSignIn(): void {
    this.#parts.identityManager.getAppAuthorizeURL().then(
      (address) => address && openInBrowser(address),
      (error) => console.error('There is no address to sign in at:', error),
    );
  }

  /** The menu is for a signed-in teacher only, whatever a page asks. */
  #goOnToMenu(): void {
    if (this.#parts.identityManager.isSignIn()) {
      this.emit('create-main-window');
      this.closeForMainWindowTransition();
    } else console.warn('[SigninWindow] Nobody is signed in, so the menu stays closed');
  }

  #showAppIndicator(): void {
    if (shell().platform === 'darwin') this.#parts.governance.adapter.showAppIndicator();
  }

  /** Back to the middle of the display that the suite's windows belong on. */
  #onDisplayChange(reported: Display): void {
    if (!this.window) return;
    const skipFocus = isMacWhiteboardWindowOpen(this.#parts.neighbours.zenthraWindow);
    const place = centerIn(DisplayTargeting.getInstance().getCurrentDisplay());
    this.#windowPositioner.updateTargets([{ window: this.window, ...place, skipFocus }]);
    this.#parts.neighbours.zenthraWindow?.moveWindowToDisplay(reported);
    this.emit('move-window-to-display', reported);
  }
}

/** A guest may draw there while nobody is signed in; on macOS placing this window must not take the focus away. */
function isMacWhiteboardWindowOpen(zenthraWindow: ZenthraWindow | undefined): boolean {
  return shell().platform === 'darwin' && zenthraWindow?.window?.destroyed === false;
}

/** The middle of a display; a window that is too large for it becomes smaller. */
function centerIn({ workArea }: Display): Rect {
  const width = Math.min(WINDOW_WIDTH, workArea.width);
  const height = Math.min(WINDOW_HEIGHT, workArea.height);
  const x = Math.round(workArea.x + (workArea.width - width) / 2);
  const y = Math.round(workArea.y + (workArea.height - height) / 2);
  return { x, y, width, height };
}
