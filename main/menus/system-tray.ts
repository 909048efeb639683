import { HelpUrl } from '#common';
import { type MenuItem, shell, type Tray } from '#platform/shell';
import { quitForGood } from '../finishing/index.ts';
import { openInBrowser } from '../links/index.ts';
import type { WindowManager } from '../windows/index.ts';
import { LocalizedTexts } from './localized-texts.ts';

const texts = {
  name: ['Quilvane Tessaro', 'app.name'],
  close: ['Close', 'app.tray.close'],
  quit: ['Quit', 'app.tray.quit'],
  about: ['About', 'app.tray.about'],
  learn: ['Learn', 'menu.more.learn'],
  support: ['Support', 'menu.more.support'],
} as const;

/** The suite's tray icon: a click opens the launcher, a right click a short menu. */
export class SystemTray {
  readonly #windowManager: WindowManager;
  readonly #texts: LocalizedTexts<typeof texts>;
  #tray: Tray | undefined;

  constructor(windowManager: WindowManager) {
    this.#windowManager = windowManager;
    this.#texts = new LocalizedTexts(texts, windowManager, () => this.#tray?.setToolTip(this.#texts.get('name')));
  }

  initialize(): void {
    const { application, platform, trays } = shell();
    const tray = trays.create(application.icon);
    this.#tray = tray;
    tray.setToolTip(this.#texts.get('name'));
    // Opened from code, because macOS would open a menu attached to the icon at every click.
    tray.on('right-click', () => tray.popUpMenu(this.#menu()));
    tray.on('click', ({ control }) => {
      if (platform === 'darwin' && control) tray.popUpMenu(this.#menu());
      else this.#windowManager.menu.toggleWindowVisibilityFromSystemIcon('tray');
    });
  }

  requestLocalizedStrings(): void {
    this.#texts.request();
  }

  #menu(): MenuItem[] {
    const label = (name: keyof typeof texts) => this.#texts.get(name);
    return [
      { label: label('about'), click: () => this.#windowManager.createAboutWindow() },
      { label: label('learn'), click: () => openInBrowser(HelpUrl.LEARN) },
      { label: label('support'), click: () => openInBrowser(HelpUrl.SUPPORT) },
      { label: label(shell().platform === 'win32' ? 'close' : 'quit'), click: () => this.#exit() },
    ];
  }

  #exit(): void {
    this.#windowManager.askToQuit(() => {
      this.#windowManager.quit();
      quitForGood();
    });
  }
}
