import { otherSends, receive, WindowEventChannel } from '#bridge';
import { LocalizationMessage } from '#common';
import type { WindowManager } from '../windows/index.ts';

/** Texts by name: the built-in text until a page has translated it, and its id in the pages' catalogs. */
export type TextTable = Readonly<Record<string, readonly [builtIn: string, id: string]>>;

/**
 * The main process has no catalogs, so it asks a page to translate its texts. Until then the built-in ones are used.
 */
export class LocalizedTexts<Table extends TextTable> {
  readonly #table: Table;
  readonly #windowManager: Pick<WindowManager, 'sendEvent'>;
  readonly #answered = new Map<string, string>();

  constructor(table: Table, windowManager: Pick<WindowManager, 'sendEvent'>, onChange: () => void) {
    this.#table = table;
    this.#windowManager = windowManager;
    receive(otherSends.LOCALIZATION_RESPONSE[0], (_, texts) => {
      for (const [, id] of Object.values(table)) if (texts[id]) this.#answered.set(id, texts[id]);
      onChange();
    });
  }

  get(name: keyof Table): string {
    const [builtIn, id] = this.#table[name]!;
    return this.#answered.get(id) ?? builtIn;
  }

  request(): void {
    const ids = Object.values(this.#table).map(([, id]) => id);
    this.#windowManager.sendEvent(WindowEventChannel.LOCALIZATION, LocalizationMessage.REQUEST, ids);
  }
}
