import type { Remover } from '#common';
import type { AccountRecord, ConfigStorage } from '#webcommon';
import { isEditorId, ownerIdOf } from './window-ids.ts';

/** What each floating window shows, with its id behind it. No window can overwrite what another one has. */
const WINDOW_KEY = 'appConfig.';
const LAST_ID_KEY = 'WebViewNextId';
/** Tells what an editor changes from what its window does. */
const EDITOR_NUMBERS = 1000;

/**
 * The settings of a floating window on the panel. Its editor, a page of its own, changes the same ones. All changes also
 * go into what the teacher has from all windows.
 */
export class PanelRecord<Config extends object> implements ConfigStorage<Config> {
  readonly windowId: number;
  readonly #key: string;
  readonly #account: AccountRecord<Config>;
  #userId = '';

  constructor(id: string, account: AccountRecord<Config>) {
    this.windowId = recordNumber(id);
    this.#key = WINDOW_KEY + ownerIdOf(id);
    this.#account = account;
  }

  /** What the window had before its page was loaded anew, or what the one that opened it has given it. */
  get stored(): Config | undefined {
    return parse(localStorage.getItem(this.#key));
  }

  start(userId: string, config: Config): void {
    this.#userId = userId;
    this.#account.start(userId, config);
    this.stay();
  }

  /** The other page of the window may have changed something a moment ago. */
  update(changes: Partial<Config>, options?: { counts?: boolean }): void {
    const { stored } = this;
    if (stored) this.#account.start(this.#userId, stored);
    this.#account.update(changes, options);
    this.stay();
  }

  /** Hears what the other page of this window has changed. */
  follow(changed: (config: Config) => void): Remover {
    const stop = new AbortController();
    const hear = ({ key, newValue }: StorageEvent) => {
      const config = key === this.#key ? parse<Config>(newValue) : undefined;
      if (!config) return;
      this.#account.start(this.#userId, config);
      changed(config);
    };
    window.addEventListener('storage', hear, stop);
    return () => stop.abort();
  }

  /** A window that is about to open finds this; one that is open keeps what it has. */
  prepare(id: string, config: Config): void {
    localStorage.setItem(WINDOW_KEY + id, JSON.stringify(config));
    localStorage.setItem(LAST_ID_KEY, id);
  }

  get lastId(): number {
    return Number(localStorage.getItem(LAST_ID_KEY)) || 1;
  }

  /** The window closes. */
  leave(): void {
    localStorage.removeItem(this.#key);
  }

  stay(): void {
    const { shown } = this.#account;
    if (shown) localStorage.setItem(this.#key, JSON.stringify(shown));
  }

  /** The app starts: ids count from the beginning, and what its last windows have left is no longer theirs. */
  startOver(ids: readonly string[]): void {
    this.keepOnly(ids);
    localStorage.removeItem(LAST_ID_KEY);
  }

  /** Forgets windows that have gone without a word. */
  keepOnly(ids: readonly string[]): void {
    for (const key of Object.keys(localStorage)) {
      if (key.startsWith(WINDOW_KEY) && !ids.includes(key.slice(WINDOW_KEY.length))) localStorage.removeItem(key);
    }
  }
}

export function recordNumber(id: string): number {
  return Number(ownerIdOf(id)) + (isEditorId(id) ? EDITOR_NUMBERS : 0);
}

function parse<Config extends object>(text: string | null): Config | undefined {
  try {
    return JSON.parse(text ?? 'null') ?? undefined;
  } catch (error) {
    console.error('The settings of a window can not be read', error);
    return undefined;
  }
}
