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
  /** The teacher has closed the layer, so another window needs the focus. */
  onUserDismiss(): void;
}

/** Resolves after the page was painted again, so that no old drawing flashes up. */
const PAINTED = 'new Promise((done) => requestAnimationFrame(() => requestAnimationFrame(() => done(true))))';
/** Maximum wait for that. The page is then shown as it is. */
const PAINT_LIMIT = 500;

/** Resolves when the page no longer shows that a picture is being taken. */
const CLEARED = `new Promise((done) => {
  const look = () => document.querySelector('.TakingPicture') ? requestAnimationFrame(look) : ${PAINTED}.then(done);
  look();
})`;
/** Maximum wait for that. The picture is then taken as it is. */
const CLEAR_LIMIT = 3000;

/** The transparent window over the whole work area, in which the teacher draws. */
export class AnnotateWindow implements SuiteMember {
  window: ShellWindow | undefined;
  /** Whether the page has unsaved ink, visible or not. */
  hasInk = false;
  readonly #parts: AnnotateWindowParts;
  readonly #windowPositioner = new WindowPositioner({ elevateWindow: true });
  #removers: readonly Remover[] = [];
  #isPageReady = false;
  #isShowWanted = false;
  #isQuitting = false;
  /** Changes with each show and hide, so that an earlier request can see that it is outdated. */
  #request = 0;

  constructor(parts: AnnotateWindowParts) {
    this.#parts = parts;
  }

  /** Creates the hidden window in advance, so that page and engine are ready when the teacher wants to draw. */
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

  /**
   * Shows the layer once its page is ready. Without the page there is no bar, and the teacher couldn't leave the layer.
   */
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
   * Does what the bar's close button does: the page asks about unsaved ink. Returns false if a later request has shown
   * or hidden the layer.
   */
  async askToClose(): Promise<boolean> {
    if (this.window?.isVisible()) this.#bringForward(this.window);
    else await this.#present();
    if (!this.window?.isVisible()) return false;
    this.sendEvent(WindowEventChannel.MENU, IpcChannel.CLOSE_ANNOTATE);
    return true;
  }

  /** Hides the layer when the teacher is done. Page and engine stay loaded for the next time. */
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

  /** Tells the page that the screen is about to be captured, and waits until it has hidden its notice. */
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
    // A page that was reloaded needs this, too, or it would cover the screen without a bar.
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

  /**
   * Fits the window to the work area, less one pixel: a topmost window that fills all of it counts as a full-screen
   * application.
   */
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
