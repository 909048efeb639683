import { IpcChannel, otherSends, receive, type SentEvent, WindowEventChannel } from '#bridge';
import { LocalizationMessage, type Remover } from '#common';
import type { ShellWindow } from '#platform/shell';
import { receiveFromPage } from '../own-page.ts';

/**
 * The widgets' names in the teacher's language. They come from the menu's page, because the main process has no
 * catalogs.
 */
export class WidgetTitles {
  readonly #titles = new Map<string, string>();
  readonly #removers: readonly Remover[];

  constructor(menuWindow: ShellWindow, sendEvent: (...event: SentEvent) => void, onChange: () => void) {
    const stopWaiting = receiveFromPage(menuWindow, IpcChannel.MESSAGE_INTERFACE_READY, () => {
      stopWaiting();
      sendEvent(WindowEventChannel.LOCALIZATION, LocalizationMessage.REQUEST, []);
    });
    const stopListening = receive(otherSends.LOCALIZATION_RESPONSE[0], (_, texts) => {
      for (const [type, title] of Object.entries(texts ?? {})) if (title) this.#titles.set(type, title);
      onChange();
    });
    this.#removers = [stopWaiting, stopListening];
  }

  get(type: string): string | undefined {
    return this.#titles.get(type);
  }

  stop(): void {
    for (const remove of this.#removers) remove();
  }
}
