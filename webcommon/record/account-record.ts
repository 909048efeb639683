import {
  type AppSettings,
  copyOf,
  datedChange,
  type EngagementRecord,
  forCloud,
  forUser,
  mergeWithCloud,
  withCopy,
  withoutWindows,
  withSettings,
} from '#common';
import type { ConfigStorage } from '../host/host.ts';
import type { MicroApp } from '../micro-app.ts';
import type { Stamped } from './shared-record.ts';

/** All that the teachers of this browser have in the app. */
const RECORD_KEY = 'baseConfig';
/** What a tab has changed and not yet brought into the record, with the tab's number behind it. */
const TAB_KEY = 'baseConfig.';

/** What a tab shows, and whose it is. */
interface TabEntry {
  readonly userId: string;
  readonly settings: AppSettings;
}

/**
 * The settings of an app that runs as a web page. All tabs share one record in the browser's storage, in which each
 * teacher has a copy of her own; nobody else sees it. A tab writes at once what it has changed, and brings it into the
 * record when it is its turn, so that neither a closed tab nor two busy ones lose anything.
 */
export class AccountRecord<Config extends object> implements ConfigStorage<Config> {
  readonly windowId: number;
  readonly #app: MicroApp<Config>;
  readonly #storage: Storage;
  readonly #locks: LockManager;
  #entry: { userId: string; config: Stamped<Config>; isChanged?: boolean } | undefined;
  /** Hears of each change; those that don't count may wait. */
  onChange: (counts: boolean) => void = () => {};

  constructor(app: MicroApp<Config>, windowId: number, { storage = localStorage, locks = navigator.locks } = {}) {
    this.#app = app;
    this.windowId = windowId;
    this.#storage = storage;
    this.#locks = locks;
  }

  /** Who used the app last in this browser; an empty text is nobody. */
  get lastUser(): string {
    return this.#read().user_id ?? '';
  }

  /** What the tab shows. */
  get shown(): Config | undefined {
    return this.#entry?.config;
  }

  /** What a teacher has in this browser. From now on she is the one who uses the app, unless a guest looks at it. */
  async open(userId: string, { isGuest = false } = {}): Promise<Config | undefined> {
    const record = await this.#change((stored) => forUser(stored, isGuest ? '' : userId));
    return copyOf(record, this.#app.name, userId) as Config | undefined;
  }

  /** What the tab shows from now on, and whose it is. */
  start(userId: string, config: Config): void {
    this.#entry = { userId, config };
  }

  update(changes: Partial<Config>, { counts = true }: { counts?: boolean } = {}): void {
    if (!this.#entry) return;
    const { userId, config: before } = this.#entry;
    const after = { ...before, ...changes };
    const config = datedChange(this.#app.name, before as AppSettings, after as AppSettings) as Stamped<Config>;
    this.#entry = { userId, config, isChanged: true };
    try {
      this.#write(`${TAB_KEY}${this.windowId}`, { userId, settings: config } satisfies TabEntry);
      this.#change().catch((error) => console.error('A change waits in its tab', error));
    } catch (error) {
      // The browser gives the page no more room. The lesson goes on with what the page shows, and the cloud gets it.
      console.error('A change can not be kept in this browser', error);
    }
    this.onChange(counts);
  }

  /**
   * Brings the cloud's settings together with the teacher's copy: what she has now, and what the cloud should have.
   * Nothing where neither has any.
   */
  async meetCloud(
    userId: string,
    cloud: AppSettings | undefined,
  ): Promise<{ copy: AppSettings; upload: AppSettings } | undefined> {
    const { name } = this.#app;
    const record = await this.#change((before) => {
      const stored = this.#withOwn(before, userId);
      const copy = copyOf(stored, name, userId);
      return copy || cloud ? withCopy(stored, name, userId, mergeWithCloud(name, cloud, copy ?? {})) : stored;
    });
    const copy = copyOf(record, name, userId);
    return copy && { copy, upload: asJson(forCloud(name, copy)) };
  }

  /**
   * The cloud has what the teacher had here, and the next person at this browser must not find it. Of more lists than the
   * cloud takes, this is the only copy, which waits for her.
   */
  async forget(userId: string): Promise<void> {
    const { name } = this.#app;
    this.#entry = undefined;
    await this.#change((stored) => {
      const copy = copyOf(stored, name, userId);
      const isInCloud = !copy || JSON.stringify(forCloud(name, copy)) === JSON.stringify(copy);
      const record = forUser(stored, '');
      if (!isInCloud) return record;
      const { copiesOfOthers: { [userId]: _, ...others } = {}, ...nobodys } = record;
      return { ...nobodys, copiesOfOthers: others };
    });
  }

  /** She leaves, and what the cloud hasn't taken waits for her. */
  async close(): Promise<void> {
    this.#entry = undefined;
    await this.#change((stored) => forUser(stored, ''));
  }

  /** One tab at a time. What the tabs have changed comes in first, also of those that are gone. */
  #change(change: (record: EngagementRecord) => EngagementRecord = (record) => record): Promise<EngagementRecord> {
    return this.#locks.request(`${this.#app.name} record`, () => {
      const keys = Object.keys(this.#storage).filter((key) => key.startsWith(TAB_KEY));
      const texts = keys.map((key) => this.#storage.getItem(key));
      const record = asJson(change(texts.reduce((folded, text) => this.#withTab(folded, text), this.#read())));
      try {
        this.#write(RECORD_KEY, record);
      } catch (error) {
        // Without room the tabs' entries stay, and the page has at least the cloud.
        console.error('The settings can not be kept in this browser', error);
        return record;
      }
      keys.forEach((key, index) => {
        if (this.#storage.getItem(key) === texts[index]) this.#storage.removeItem(key);
      });
      return record;
    }) as Promise<EngagementRecord>;
  }

  /** With what this tab has changed, for which the storage may have had no room. */
  #withOwn(record: EngagementRecord, userId: string): EngagementRecord {
    const { userId: owner, config, isChanged } = this.#entry ?? {};
    return isChanged && owner === userId ? this.#withEntry(record, userId, config as AppSettings) : record;
  }

  #withTab(record: EngagementRecord, text: string | null): EngagementRecord {
    const entry = parse<TabEntry>(text);
    if (typeof entry?.settings !== 'object') return record;
    return this.#withEntry(record, String(entry.userId), entry.settings);
  }

  #withEntry(record: EngagementRecord, userId: string, settings: AppSettings): EngagementRecord {
    const { name } = this.#app;
    return withoutWindows(withSettings(record, { app: name, id: this.windowId, userId }, settings), name);
  }

  #read(): EngagementRecord {
    return parse<EngagementRecord>(this.#storage.getItem(RECORD_KEY)) ?? {};
  }

  #write(key: string, value: object): void {
    this.#storage.setItem(key, JSON.stringify(value));
  }
}

/** Nothing for what is no record: another program may have left anything there. */
function parse<Value extends object>(text: string | null): Value | undefined {
  try {
    const value = JSON.parse(text ?? 'null');
    return typeof value === 'object' && value !== null && !Array.isArray(value) ? value : undefined;
  } catch {
    return undefined;
  }
}

/** Without the fields that have no value. */
function asJson<Value>(value: Value): Value {
  return JSON.parse(JSON.stringify(value));
}
