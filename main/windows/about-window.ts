import { IpcChannel, otherSends, receive, WindowEventChannel } from '#bridge';
import { AppRoute, centerIn, LocalizationMessage, type Remover, WindowName } from '#common';
import { type Display, type ShellWindow, shell } from '#platform/shell';
import type { VersionManager } from '../versions/index.ts';
import { darkenTitleBars } from './dark-title-bars.ts';
import { receiveFromPage } from './own-page.ts';
import { DisplayTargeting, WindowPositioner } from './placement/index.ts';
import { loadSuitePage, suitePage } from './suite-page.ts';
import { SuiteWindow } from './suite-window.ts';

const SIZE = { width: 400, height: 390 };

const TITLE = 'app.tray.about';

/** Shows the versions. Closing only hides the window, so that it reopens immediately. */
export class AboutWindow extends SuiteWindow {
  readonly #versionManager: VersionManager;
  readonly #windowPositioner = new WindowPositioner({ useContentSize: true });
  #readyToShow = false;

  constructor(versionManager: VersionManager) {
    super();
    this.#versionManager = versionManager;
  }

  async create(): Promise<ShellWindow> {
    const { x, y } = this.#place();
    const window = shell().windows.create({
      title: 'About',
      bounds: { x, y },
      contentSize: SIZE,
      resizable: false,
      maximizable: false,
      minimizable: false,
      fullScreenable: false,
      menuBarHidden: true,
      acceptFirstMouse: true,
      backgroundColor: '#5a2f7e',
      show: false,
      page: { ...suitePage('about'), backgroundThrottling: false },
    });
    darkenTitleBars(window);
    this.adopt(window, this.#listen(window));
    window.page.declareKeys([{ key: 'Escape' }]);
    window.page.on('key', ({ type, key }) => {
      if (type === 'keyUp' && key === 'Escape') window.close();
    });
    loadSuitePage(window.page, AppRoute.ABOUT);
    return window;
  }

  restoreAndFocus(): void {
    const { window } = this;
    if (!window) return;
    if (!window.isVisible()) {
      const { x, y } = this.#place();
      window.setBounds({ x, y });
      if (this.#readyToShow) window.show();
    }
    if (window.isMinimized()) window.restore();
    window.focus();
  }

  override moveWindowToDisplay({ workArea }: Display): void {
    if (this.window) this.#windowPositioner.updateTargets([{ window: this.window, ...centerIn(workArea, SIZE) }]);
  }

  protected override release(): void {
    this.#windowPositioner.stop();
  }

  #listen(window: ShellWindow): readonly Remover[] {
    return [
      receiveFromPage(window, IpcChannel.MESSAGE_INTERFACE_READY, () => {
        this.sendEvent(WindowEventChannel.LOCALIZATION, LocalizationMessage.REQUEST, [TITLE]);
        this.sendEvent(WindowEventChannel.MENU, IpcChannel.APP_VERSIONS, this.#versionManager.getVersions());
        this.emit('window-ready');
      }),
      receiveFromPage(window, IpcChannel.READY_TO_SHOW, (name) => {
        if (name !== WindowName.ABOUT) return;
        this.#readyToShow = true;
        window.show();
        this.emit('window-shown');
      }),
      receiveFromPage(window, IpcChannel.QUIT_APP, () => this.closeForGood()),
      receive(otherSends.LOCALIZATION_RESPONSE[0], (_, texts) => {
        if (texts[TITLE]) window.change({ title: texts[TITLE] });
      }),
    ];
  }

  #place() {
    return centerIn(DisplayTargeting.getInstance().getCurrentDisplay().workArea, SIZE);
  }
}
