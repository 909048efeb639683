import { otherSends, receive, WindowEventChannel } from '#bridge';
import { LocalizationMessage } from '#common';
import type { WindowManager } from '../windows/index.ts';

/** Texts by name: what stands until a page has answered, and the id under which the pages know it. */
export type TextTable = Readonly<Record<string, readonly [builtIn: string, id: string]>>;

/** The main process has no catalogs: it asks a page for its texts, and keeps its own where the page has none. */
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
