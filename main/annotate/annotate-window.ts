import { IpcChannel, type SentEvent, WindowEventChannel } from '#bridge';
import { AppRoute, type Rect, type Remover, withTimeout } from '#common';
import { type Display, type ShellWindow, shell } from '#platform/shell';
import type { EndReason } from '../finishing/index.ts';
import { UserProfileStorage } from '../storage/index.ts';
import {
  clearWindow,
  DisplayTargeting,
  loadSuitePage,
  receiveFromPage,
  type SuiteMember,
  sendWindowEvent,
  suitePage,
  type WindowGovernance,
  WindowPositioner,
} from '../windows/index.ts';

interface AnnotateWindowParts {
  governance: WindowGovernance;
  /** The teacher has closed the layer, and the focus goes to somebody else. */
  onUserDismiss(): void;
}

/** Resolves when the page has been painted anew, so that nothing of the last time flashes up. */
const PAINTED = 'new Promise((done) => requestAnimationFrame(() => requestAnimationFrame(() => done(true))))';
/** A page that doesn't paint by then is shown as it is. */
const PAINT_LIMIT = 500;

/** Resolves when the sign that a picture is being taken is no longer painted. */
const CLEARED = `new Promise((done) => {
  const look = () => document.querySelector('.TakingPicture') ? requestAnimationFrame(look) : ${PAINTED}.then(done);
  look();
})`;
/** A page that takes longer is pictured with the sign. */
const CLEAR_LIMIT = 3000;

/** The clear window over the whole work area in which the teacher draws. */
export class AnnotateWindow implements SuiteMember {
  window: ShellWindow | undefined;
  /** Its page holds ink that nobody has saved, whether it is to be seen or not. */
  hasInk = false;
  readonly #parts: AnnotateWindowParts;
  readonly #windowPositioner = new WindowPositioner({ elevateWindow: true });
  #removers: readonly Remover[] = [];
  #isPageReady = false;
  #isShowWanted = false;
  #isQuitting = false;
  /** Each show and hide makes what was asked before out of date. */
  #request = 0;

  constructor(parts: AnnotateWindowParts) {
    this.#parts = parts;
  }

  /** Makes the window, hidden, so that page and engine are there when the teacher wants to draw. */
  prepare(): void {
    if (this.window) return;
    const { windows } = shell();
    const window = windows.create({
      title: 'Annotate',
      bounds: targetWorkArea(),
      ...clearWindow(),
      skipTaskbar: true,
      page: { ...suitePage('annotate'), backgroundThrottling: false },
    });
    this.window = window;
    this.#isPageReady = false;
    this.#removers = [
      receiveFromPage(window, IpcChannel.MESSAGE_INTERFACE_READY, () => this.#onPageReady()),
      window.on('close', (event) => {
        if (this.#isQuitting) return;
        event.prevent();
        this.dismiss();
      }),
      window.once('closed', () => this.#forget(window)),
    ];
    this.#parts.governance.register(window, 'annotate', { focusReturn: 'external' });
    loadSuitePage(window.page, AppRoute.ANNOTATE);
  }

  /** Without a page that listens there would be no bar, and a layer without a bar holds the whole screen captive. */
  show(): void {
    this.prepare();
    this.#isShowWanted = true;
    if (this.#isPageReady) this.#present().catch((error) => console.error('Annotate could not be shown:', error));
  }

  hide(): void {
    this.#isShowWanted = false;
    this.#request += 1;
    this.window?.hide();
  }

  /**
   * As if the teacher had pressed the bar's close button: ink that she hasn't saved is asked about. False: a later request
   * shows the layer, or hides it.
   */
  async askToClose(): Promise<boolean> {
    if (this.window?.isVisible()) this.#bringForward(this.window);
    else await this.#present();
    if (!this.window?.isVisible()) return false;
    this.sendEvent(WindowEventChannel.MENU, IpcChannel.CLOSE_ANNOTATE);
    return true;
  }

  /** The teacher is done. Page and engine stay for the next time. */
  dismiss(): void {
    if (!this.window) return;
    this.hide();
    this.#parts.onUserDismiss();
  }

  sendEvent(...event: SentEvent): void {
    sendWindowEvent(this.window, ...event);
  }

  moveWindowToDisplay({ workArea }: Display): void {
    const { window } = this;
    if (window?.isVisible()) this.#fit(window, workArea);
  }

  closeForSignOut(_reason: EndReason): void {
    this.window?.destroy();
  }

  quit(): void {
    this.#isQuitting = true;
  }

  /** Shows the ink and the bar, as when the layer opens. */
  showDrawings(): void {
    this.sendEvent(WindowEventChannel.MENU, IpcChannel.OPEN_ANNOTATE);
    this.sendEvent(WindowEventChannel.MENU, IpcChannel.SHOW_ANNOTATE_DRAWINGS);
  }

  /** The picture of the screen is taken now. */
  async clearForPicture(): Promise<void> {
    const { window } = this;
    this.sendEvent(WindowEventChannel.MENU, IpcChannel.ANNOTATE_SCREEN_CAPTURE_READY);
    const cleared = window?.page.run(CLEARED).catch(() => {});
    await withTimeout(cleared, CLEAR_LIMIT);
  }

  #onPageReady(): void {
    this.#isPageReady = true;
    const profile = UserProfileStorage.getInstance().getModel();
    if (profile) this.sendEvent(WindowEventChannel.MENU, IpcChannel.USER_PROFILE, profile);
    const isMenuOpen = this.#parts.governance.getState() === 'menuOpen';
    this.sendEvent(WindowEventChannel.MENU, IpcChannel.ON_MENU_STATE_CHANGE, { isMenuOpen });
    // Or a page that has loaded anew would lie over the screen without a bar.
    if (this.#isShowWanted || this.window?.isVisible()) this.show();
  }

  async #present(): Promise<void> {
    const { window } = this;
    if (!window) return;
    this.#request += 1;
    const request = this.#request;
    const wasVisible = window.isVisible();
    this.#fit(window, targetWorkArea());
    this.sendEvent(WindowEventChannel.MENU, IpcChannel.OPEN_ANNOTATE);
    if (!wasVisible) {
      const painted = window.page.run(PAINTED).catch(() => {});
      await withTimeout(painted, PAINT_LIMIT);
    }
    if (request !== this.#request || window.destroyed) return;
    this.#isShowWanted = false;
    this.#bringForward(window);
    this.sendEvent(WindowEventChannel.MENU, IpcChannel.SHOW_ANNOTATE_DRAWINGS);
  }

  #bringForward(window: ShellWindow): void {
    const isMac = shell().platform === 'darwin';
    if (isMac) this.#parts.governance.reassertPolicy(window);
    if (!window.isVisible()) window.show();
    if (window.isMinimized()) window.restore();
    if (isMac) window.moveTop();
    shell().application.focus({ steal: isMac });
    window.focus();
    window.page.focus();
  }

  /** One pixel less than the work area: a window on top that fills all of it counts as an application in full screen. */
  #fit(window: ShellWindow, workArea: Rect): void {
    const { x, y, width, height } = window.bounds();
    const isRight = x === workArea.x && y === workArea.y && width === workArea.width;
    if (isRight && (height === workArea.height || height === workArea.height - 1)) return;
    const target = { ...workArea, height: workArea.height - 1 };
    console.log(`Annotate window bounds changed: ${JSON.stringify(window.bounds())} => ${JSON.stringify(target)}`);
    window.setBounds(target);
    this.#windowPositioner.updateTargets([{ window, ...target }]);
    this.#parts.governance.reassertPolicy(window);
  }

  #forget(window: ShellWindow): void {
    if (this.window !== window) return;
    for (const remove of this.#removers) remove();
    this.#removers = [];
    this.#windowPositioner.stop();
    this.window = undefined;
    this.hasInk = false;
    this.#isPageReady = false;
  }
}

function targetWorkArea(): Rect {
  return DisplayTargeting.getInstance().getCurrentDisplay().workArea;
}
