import type { Deskhost } from '#bridge';
import { type AppSettings, datedChange, microApps, pause, SecureStorageConstant } from '#common';
import type { ConfigStorage } from '../host/host.ts';
import type { MicroApp } from '../micro-app.ts';
import { WindowMirror } from './window-mirror.ts';

/** A window's settings with the time of the last change. */
export type Stamped<Config> = Config & { _updatedTime?: number };

/** The app's part of the engagement record. */
export interface RecordPart<Config> {
  /** Settings that open windows have changed, by window id. */
  windows: Readonly<Record<string, Config>>;
  /** The teacher's settings when she last used the app on this computer. */
  copy: Config | undefined;
}

/**
 * Another program may block the file for a moment. Without a retry, a new window would open without the teacher's
 * lists.
 */
const READ_TRIES = 4;
const READ_PAUSE = 250;

/**
 * The settings of this window in the engagement record, which all windows of the micro-apps share. A window sends only
 * its own entry; the main process merges the entries and uploads them.
 */
export class SharedRecord<Config extends object> implements ConfigStorage<Config> {
  /**
   * Writes to the teacher's own copy instead of the window's entry, because nobody is signed in or the cloud can't be
   * reached.
   */
  isLocalOnlyMode = false;
  readonly mirror: WindowMirror<Stamped<Config>>;
  readonly #app: MicroApp<Config>;
  readonly #bridge: Deskhost;
  #entry: { windowId: number; config: Stamped<Config> } | undefined;

  constructor(app: MicroApp<Config>, bridge: Deskhost, storage: Storage) {
    this.#app = app;
    this.#bridge = bridge;
    this.mirror = new WindowMirror(app.mirrorKey, storage);
  }

  get windowId(): number {
    return this.#entry?.windowId ?? 0;
  }

  /** Returns no entries if the record doesn't exist, or still can't be read after several attempts. */
  async read(): Promise<RecordPart<Config>> {
    const { windows, copy } = microApps[this.#app.name];
    for (let tries = 1; tries <= READ_TRIES; tries += 1) {
      if (tries > 1) await pause(READ_PAUSE);
      try {
        const record = await this.#readRecord();
        return { windows: record[windows] ?? {}, copy: hasKeys(record[copy]) ? record[copy] : undefined };
      } catch (error) {
        console.error('The engagement record could not be read', error);
      }
    }
    return { windows: {}, copy: undefined };
  }

  /** Sets the settings that this window opens with. They aren't written to the record until they change. */
  start(windowId: number, config: Config): void {
    this.#entry = { windowId, config };
    this.mirror.set(windowId, config);
  }

  update(changes: Partial<Config>, { counts = true }: { counts?: boolean } = {}): void {
    if (!this.#entry) return;
    const { windowId, config: before } = this.#entry;
    const after = { ...before, ...changes };
    const config = datedChange(this.#app.name, before as AppSettings, after as AppSettings) as Stamped<Config>;
    this.#entry = { windowId, config };
    this.mirror.set(windowId, config);
    const { windows, copy } = microApps[this.#app.name];
    const part = this.isLocalOnlyMode ? { [copy]: config } : { [windows]: { [windowId]: config } };
    this.#app.write(this.#bridge, JSON.stringify({ updatedAt: new Date().toISOString(), ...part }), counts);
  }

  async #readRecord() {
    const { MODULE_ENGAGEMENT, ACTION_READ, FILE_NOT_FOUND } = SecureStorageConstant;
    const text = await this.#bridge.secureStorageAction(MODULE_ENGAGEMENT, ACTION_READ, '');
    return text === FILE_NOT_FOUND ? {} : JSON.parse(text);
  }
}

function hasKeys(value: unknown): boolean {
  return typeof value === 'object' && value !== null && Object.keys(value).length > 0;
}
