import { answer, IpcChannel } from '#bridge';
import { buildProcessArgument, type Remover, WindowArgument } from '#common';
import { type ShellWindow, shell } from '#platform/shell';
import { configStorage } from '../configuration/index.ts';
import { answerStorageRequest } from '../storage/index.ts';
import { LocaleHelper } from './locale-helper.ts';
import { bridgeScript, pageBundle } from './page-address.ts';

/** The window that a signed-in teacher sees first. */
export class MainWindow {
  window: ShellWindow | undefined;
  #isQuitting = false;
  #removers: readonly Remover[] = [];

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
      for (const remove of this.#removers) remove();
      this.window = undefined;
    });
    this.#removers = [
      answer(IpcChannel.SECURE_STORAGE_ACTION, (_, ...request) => answerStorageRequest(...request)),
      answer(IpcChannel.GET_ENVIRONMENT, () => configStorage.getEnvironment()),
    ];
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
