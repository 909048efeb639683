import { IpcChannel, WindowEventChannel } from '#bridge';
import { Environment, HelpUrl, ThirdPartyApp, Tool, WindowOpenTarget } from '#common';
import { type MenuItem, shell } from '#platform/shell';
import { DEFAULT_ENVIRONMENT } from '../configuration/index.ts';
import { openInBrowser } from '../links/index.ts';
import type { WindowManager } from '../windows/index.ts';
import { LocalizedTexts } from './localized-texts.ts';

const texts = {
  name: ['Quilvane Tessaro', 'app.name'],
  about: ['About Quilvane Tessaro', 'app.menu.main.about'],
  hide: ['Hide Quilvane Tessaro', 'app.menu.main.hide'],
  quit: ['Quit Quilvane Tessaro', 'app.menu.main.quit'],
  edit: ['Edit', 'app.menu.edit.title'],
  view: ['View', 'app.menu.view.title'],
  window: ['Window', 'app.menu.window.title'],
  whiteboard: ['Dorideruzu', 'tool.zenthra'],
  annotate: ['Annotate', 'tool.annotate'],
  spinner: ['Spinner', 'tool.spinner'],
  timer: ['Timer', 'tool.timer'],
  corvela: ['Corvela', 'tool.corvela'],
  help: ['Help', 'app.menu.help.title'],
  learn: ['Learn Quilvane', 'app.menu.help.learn'],
  support: ['Quilvane Support', 'signin.quilvane_support'],
} as const;

const separator: MenuItem = { type: 'separator' };

/** The suite's menu bar on macOS. Its tools start as they do from the launcher. */
export class AppMenu {
  readonly #windowManager: WindowManager;
  readonly #texts: LocalizedTexts<typeof texts>;
  #isCorvelaInstalled = false;

  constructor(windowManager: WindowManager) {
    this.#windowManager = windowManager;
    this.#texts = new LocalizedTexts(texts, windowManager, () => this.createAppMenu());
    this.createAppMenu();
  }

  createAppMenu(): void {
    const { platform, menus } = shell();
    if (platform === 'darwin') menus.setApplicationMenu(this.#menuBar());
  }

  updateForThirdPartyApp(app: ThirdPartyApp, installed: boolean): void {
    if (app !== ThirdPartyApp.CORVELA || installed === this.#isCorvelaInstalled) return;
    this.#isCorvelaInstalled = installed;
    this.createAppMenu();
  }

  requestLocalizedStrings(): void {
    this.#texts.request();
  }

  #menuBar(): MenuItem[] {
    const label = (name: keyof typeof texts) => this.#texts.get(name);
    const tool = (name: keyof typeof texts, open: () => void): MenuItem => ({
      label: label(name),
      click: () => this.#windowManager.asksAboutInk() || open(),
    });
    const launch = (name: keyof typeof texts, app: Tool) =>
      tool(name, () => this.#windowManager.sendEvent(WindowEventChannel.MENU, IpcChannel.APP_LAUNCH, { app }));
    return [
      {
        label: label('name'),
        submenu: [
          { label: label('about'), click: () => this.#windowManager.createAboutWindow() },
          separator,
          { role: 'services' },
          separator,
          { role: 'hide', label: label('hide') },
          { role: 'hide-others' },
          { role: 'unhide' },
          separator,
          { role: 'quit', label: label('quit') },
        ],
      },
      {
        role: 'edit',
        label: label('edit'),
        submenu: [
          { role: 'undo' },
          { role: 'redo' },
          separator,
          { role: 'cut' },
          { role: 'copy' },
          { role: 'paste' },
          { role: 'delete' },
          separator,
          { role: 'select-all' },
        ],
      },
      {
        label: label('view'),
        submenu: [
          { role: 'actual-size' },
          { role: 'zoom-in' },
          { role: 'zoom-out' },
          separator,
          { role: 'toggle-full-screen', click: () => this.#toggleFullScreen() },
          this.#developerTools(),
        ],
      },
      {
        label: label('window'),
        submenu: [
          tool('whiteboard', () => this.#windowManager.emit('window-open', WindowOpenTarget.ZT, '')),
          launch('annotate', Tool.AppAnnotate),
          launch('spinner', Tool.AppSpinner),
          launch('timer', Tool.AppTimer),
          tool('corvela', () => this.#launchCorvela()),
          separator,
          { role: 'minimize' },
          { role: 'close' },
        ],
      },
      {
        role: 'help',
        label: label('help'),
        submenu: [
          { label: label('learn'), click: () => openInBrowser(HelpUrl.LEARN) },
          { label: label('support'), click: () => openInBrowser(HelpUrl.SUPPORT) },
        ],
      },
    ];
  }

  #developerTools(): MenuItem {
    const isShipped = DEFAULT_ENVIRONMENT === Environment.PROD;
    return {
      role: 'developer-tools',
      label: 'Toggle Developer Tools',
      accelerator: 'Alt+Command+I',
      visible: !isShipped,
      enabled: !isShipped,
    };
  }

  /** The whiteboard has a full-screen mode of its own. */
  #toggleFullScreen(): void {
    const window = shell().windows.focused();
    const { whiteboard } = this.#windowManager.menu.restorer;
    if (window && window === whiteboard.window) whiteboard.handleToggleFullscreen();
    else window?.setFullScreen(!window.isFullScreen());
  }

  /** If it isn't installed, the launcher opens and says where to get it. */
  #launchCorvela(): void {
    if (!this.#isCorvelaInstalled) this.#windowManager.menu.toggleWindowVisibilityFromSystemIcon('tray');
    this.#windowManager.sendEvent(WindowEventChannel.MENU, IpcChannel.APP_LAUNCH, { app: Tool.AppCorvela });
  }
}
