import { buildProcessArgument, WindowArgument } from '#common';
import { type ShellWindow, shell } from '#platform/shell';
import { LocaleHelper } from './locale-helper.ts';
import { bridgeScript, pageBundle } from './page-address.ts';

/** The window that a signed-in teacher sees first. */
export class MainWindow {
  window: ShellWindow | undefined;
  #isQuitting = false;

  create(): ShellWindow {
    const window = shell().windows.create({
      title: 'Quilvane Tessaro',
      contentSize: { width: 720, height: 520 },
      page: {
        rights: { kind: 'menu', origins: ['file:'] },
        bridge: bridgeScript(),
        args: [buildProcessArgument(WindowArgument.PREFERRED_LANGUAGES, LocaleHelper.getInstance().getLocales() ?? '')],
      },
    });
    window.on('close', (event) => {
      if (this.#isQuitting) return;
      event.prevent();
      window.hide();
    });
    window.on('closed', () => {
      this.window = undefined;
    });
    this.window = window;
    window.page.loadFile(pageBundle(), { hash: '/' }).catch((error) => console.error('The first page failed:', error));
    return window;
  }

  restoreAndFocus(): void {
    if (this.window?.isMinimized()) this.window.restore();
    this.window?.show();
  }

  /** From now on closing the window closes it; before it only hides. */
  quit(): void {
    this.#isQuitting = true;
  }
}
