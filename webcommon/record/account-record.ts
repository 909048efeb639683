import {
  type AppSettings,
  copyOf,
  datedChange,
  type EngagementRecord,
  forCloud,
  forUser,
  planSync,
  type SyncPlan,
  withCopy,
  withoutWindows,
  withSettings,
} from '#common';
import type { ConfigStorage } from '../host/host.ts';
import type { MicroApp } from '../micro-app.ts';
import { memoryStorage } from './memory-storage.ts';
import type { Stamped } from './shared-record.ts';

/** Storage key of the settings of all teachers who use this browser. */
const RECORD_KEY = 'baseConfig';
/** Prefix of the key for a tab's changes that aren't in that record yet. The tab's number follows. */
const TAB_KEY = 'baseConfig.';

/** The record of a browser, which also knows what is missing in the cloud. */
interface BrowserRecord extends EngagementRecord {
  /** Number of changes that the cloud may lack, by user id. Missing if it has everything. */
  readonly unsent?: Readonly<Record<string, number>>;
}

/** The settings that a tab shows, and their owner. */
interface TabEntry {
  readonly userId: string;
  readonly settings: AppSettings;
}

/**
 * The settings of an app that runs as a web page. All tabs share one record in the browser's storage, with a separate
 * copy for each teacher. A tab stores its changes immediately under its own key, and later merges them into the record
 * under a lock. So nothing is lost if a tab closes or two tabs write at the same time.
 */
export class AccountRecord<Config extends object> implements ConfigStorage<Config> {
  readonly windowId: number;
  readonly #app: MicroApp<Config>;
  readonly #browserStorage: Storage;
  #storage: Storage;
  readonly #locks: LockManager;
  #entry: { userId: string; config: Stamped<Config>; isChanged?: boolean } | undefined;
  /** Called for each change. `counts` is false for changes whose upload can wait. */
  onChange: (counts: boolean) => void = () => {};

  constructor(app: MicroApp<Config>, windowId: number, { storage = localStorage, locks = navigator.locks } = {}) {
    this.#app = app;
    this.windowId = windowId;
    this.#browserStorage = storage;
    this.#storage = storage;
    this.#locks = locks;
  }

  /** Id of the teacher who used the app last in this browser. Empty if there is none. */
  get lastUser(): string {
    return this.#read().user_id ?? '';
  }

  /** Whether this browser has settings of that teacher. */
  get hasLastSettings(): boolean {
    return copyOf(this.#read(), this.#app.name, this.lastUser) !== undefined;
  }

  /** Whether the cloud may lack changes that some teacher has made in this browser. */
  get hasUnsent(): boolean {
    return Object.keys(this.#read().unsent ?? {}).length > 0;
  }

  /** The settings that the tab shows. */
  get shown(): Config | undefined {
    return this.#entry?.config;
  }

  /**
   * Returns a teacher's settings and makes her the browser's current user. If she is a guest, nothing of hers is stored
   * in the browser.
   */
  async open(userId: string, { isGuest = false } = {}): Promise<Config | undefined> {
    this.#storage = isGuest ? memoryStorage() : this.#browserStorage;
    const record = await this.#change((stored) => forUser(stored, userId));
    return copyOf(record, this.#app.name, userId) as Config | undefined;
  }

  /** Sets the settings that the tab shows, and their owner. */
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
      // The browser's storage is full. The page keeps working with its own state, and the cloud still gets the change.
      console.error('A change can not be kept in this browser', error);
    }
    this.onChange(counts);
  }

  /**
   * Merges the cloud's settings with the teacher's copy in this browser. Returns undefined if neither exists. Call
   * `noteSent` with `unsent` once the cloud has everything.
   */
  async mergeCloud(
    userId: string,
    cloud: AppSettings | undefined,
  ): Promise<(SyncPlan & { unsent: number }) | undefined> {
    const { name } = this.#app;
    let plan: SyncPlan | undefined;
    const record = await this.#change((before) => {
      const stored = this.#withOwn(before, userId);
      plan = planSync(name, cloud, copyOf(stored, name, userId));
      return plan ? withCopy(stored, name, userId, plan.copy) : stored;
    });
    return plan && { ...plan, unsent: record.unsent?.[userId] ?? 0 };
  }

  /** Notes that the cloud has the teacher's settings, unless they have changed since `mergeCloud`. */
  async noteSent(userId: string, unsent: number): Promise<void> {
    if (unsent === 0) return;
    await this.#change((record) => (record.unsent?.[userId] === unsent ? withUnsent(record, userId, 0) : record));
  }

  /**
   * Deletes a teacher's settings, so that the next user of this browser can't find them. What the cloud doesn't have
   * exists only here and is kept for her: changes that weren't uploaded, and lists beyond the cloud's maximum.
   */
  async forget(userId: string): Promise<void> {
    const { name } = this.#app;
    this.#entry = undefined;
    await this.#change((stored) => {
      const copy = copyOf(stored, name, userId);
      const isComplete = !copy || JSON.stringify(forCloud(name, copy)) === JSON.stringify(copy);
      const record = forUser(stored, '');
      return isComplete && !stored.unsent?.[userId] ? withoutCopyOf(record, userId) : record;
    });
  }

  /** Moves a user's settings to another id, which belongs to the same teacher and becomes the current one. */
  async handOver(from: string, to: string): Promise<void> {
    await this.#change((stored) => {
      const copy = copyOf(stored, this.#app.name, from);
      const record = withoutCopyOf(forUser(stored, to), from);
      return copy ? this.#withEntry(record, to, copy) : record;
    });
  }

  /** Deletes the settings of a user who isn't the current one, also what the cloud doesn't have. */
  async remove(userId: string): Promise<void> {
    await this.#change((stored) => withoutCopyOf(stored, userId));
  }

  /** Called when the teacher leaves. Keeps what hasn't been uploaded yet. */
  async close(): Promise<void> {
    this.#entry = undefined;
    await this.#change((stored) => forUser(stored, ''));
  }

  /** Changes the record, one tab at a time. First merges the changes of all tabs, including closed ones. */
  #change(change: (record: BrowserRecord) => BrowserRecord = (record) => record): Promise<BrowserRecord> {
    return this.#locks.request(`${this.#app.name} record`, () => {
      const keys = Object.keys(this.#storage).filter((key) => key.startsWith(TAB_KEY));
      const texts = keys.map((key) => this.#storage.getItem(key));
      const record = asJson(change(texts.reduce((folded, text) => this.#withTab(folded, text), this.#read())));
      try {
        this.#write(RECORD_KEY, record);
      } catch (error) {
        // If the storage is full, keep the tabs' entries. The cloud still gets the settings.
        console.error('The settings can not be kept in this browser', error);
        return record;
      }
      keys.forEach((key, index) => {
        if (this.#storage.getItem(key) === texts[index]) this.#storage.removeItem(key);
      });
      return record;
    }) as Promise<BrowserRecord>;
  }

  /** Adds this tab's changes, because the storage may have had no room for them. */
  #withOwn(record: BrowserRecord, userId: string): BrowserRecord {
    const { userId: owner, config, isChanged } = this.#entry ?? {};
    return isChanged && owner === userId ? this.#withEntry(record, userId, config as AppSettings) : record;
  }

  #withTab(record: BrowserRecord, text: string | null): BrowserRecord {
    const entry = parse<TabEntry>(text);
    if (typeof entry?.settings !== 'object') return record;
    return this.#withEntry(record, String(entry.userId), entry.settings);
  }

  #withEntry(record: BrowserRecord, userId: string, settings: AppSettings): BrowserRecord {
    const { name } = this.#app;
    const changed = withoutWindows(withSettings(record, { app: name, id: this.windowId, userId }, settings), name);
    return withUnsent(changed, userId, (record.unsent?.[userId] ?? 0) + 1);
  }

  #read(): BrowserRecord {
    return parse<BrowserRecord>(this.#storage.getItem(RECORD_KEY)) ?? {};
  }

  #write(key: string, value: object): void {
    this.#storage.setItem(key, JSON.stringify(value));
  }
}

function withUnsent(record: BrowserRecord, userId: string, count: number): BrowserRecord {
  const { [userId]: _, ...others } = record.unsent ?? {};
  return { ...record, unsent: count > 0 ? { ...others, [userId]: count } : others };
}

function withoutCopyOf(record: BrowserRecord, userId: string): BrowserRecord {
  const { [userId]: _, ...copiesOfOthers } = record.copiesOfOthers ?? {};
  return withUnsent({ ...record, copiesOfOthers }, userId, 0);
}

/** Returns undefined if the text isn't a JSON object: another program may have stored anything here. */
function parse<Value extends object>(text: string | null): Value | undefined {
  try {
    const value = JSON.parse(text ?? 'null');
    return typeof value === 'object' && value !== null && !Array.isArray(value) ? value : undefined;
  } catch {
    return undefined;
  }
}

/** Removes fields that are undefined. */
function asJson<Value>(value: Value): Value {
  return JSON.parse(JSON.stringify(value));
}
