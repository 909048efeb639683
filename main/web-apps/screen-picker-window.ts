import { IpcChannel, type CaptureSource as PageSource, receive, WindowEventChannel } from '#bridge';
import { AppRoute, middleOf, type Remover } from '#common';
import { type CaptureSource, type ShellWindow, shell } from '#platform/shell';
import {
  arrowKeys,
  loadSuitePage,
  remapArrowKeyNavigation,
  sendWindowEvent,
  suitePage,
  type WindowGovernance,
} from '../windows/index.ts';

const SIZE = { win32: { width: 690, height: 500 }, others: { width: 680, height: 490 } };

/** Asks the teacher which screen or window a page may capture. Each request needs a new picker. */
export class ScreenPickerWindow {
  readonly #parent: ShellWindow;

  readonly #governance: WindowGovernance;

  constructor(parentWindow: ShellWindow, governance: WindowGovernance) {
    this.#parent = parentWindow;
    this.#governance = governance;
  }

  /** Resolves with the chosen source, or undefined if the teacher has closed the picker. */
  createModalWindow(sources: readonly CaptureSource[]): Promise<CaptureSource | undefined> {
    const size = shell().platform === 'win32' ? SIZE.win32 : SIZE.others;
    const window = shell().windows.create({
      bounds: { ...middleOf(this.#parent.bounds(), size), ...size },
      parent: this.#parent,
      modal: true,
      frame: false,
      transparent: true,
      resizable: false,
      page: suitePage('screen-picker'),
    });
    this.#governance.register(window, 'auxiliary');
    this.#governance.raiseWhileFocused(window);
    window.page.declareKeys(arrowKeys);
    window.page.on('key', (input) => remapArrowKeyNavigation(input, window.page));
    loadSuitePage(window.page, AppRoute.ZT_SCREEN_PICKER);
    return new Promise((resolve) => {
      let chosen: CaptureSource | undefined;
      const removers: Remover[] = [
        // All pages use the same channels, so check that the message comes from this picker.
        receive(IpcChannel.MESSAGE_INTERFACE_READY, ({ view }) => {
          if (view === window.page) {
            const list = sources.map(toPageSource);
            sendWindowEvent(window, WindowEventChannel.MENU, IpcChannel.ZT_SCREEN_PICKER_AVAILABLE_SOURCES, list);
          }
        }),
        receive(IpcChannel.ZT_SCREEN_PICKER_SOURCE_SELECTED, ({ view }, id) => {
          if (view !== window.page) return;
          chosen = sources.find((source) => source.id === id);
          window.destroy();
        }),
        receive(IpcChannel.ZT_SCREEN_PICKER_CLOSE, ({ view }) => {
          if (view === window.page) window.destroy();
        }),
      ];
      window.once('closed', () => {
        for (const remove of removers) remove();
        resolve(chosen);
      });
    });
  }
}

function toPageSource({ id, name, thumbnail, appIcon }: CaptureSource): PageSource {
  return { id, name, thumbnail, appIcon: appIcon ?? '' };
}
