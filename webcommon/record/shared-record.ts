import type { Deskhost } from '#bridge';
import { type AppSettings, datedChange, microApps, pause, SecureStorageConstant } from '#common';
import type { ConfigStorage } from '../host/host.ts';
import type { MicroApp } from '../micro-app.ts';
import { WindowMirror } from './window-mirror.ts';

/** A window's settings with the time of their last change. */
export type Stamped<Config> = Config & { _updatedTime?: number };

/** The app's part of the engagement record. */
export interface RecordPart<Config> {
  /** By window id: what open windows have changed. */
  windows: Readonly<Record<string, Config>>;
  /** What the teacher had when she last used the app on this computer. */
  copy: Config | undefined;
}

/** Another program may hold the file for a moment, and a window that opens without it shows none of the teacher's lists. */
const READ_TRIES = 4;
const READ_PAUSE = 250;

/**
 * The settings of this window in the engagement record that all windows of the micro-apps share. A window sends its own
 * entry alone; the main process brings the entries together and takes them to the cloud.
 */
export class SharedRecord<Config extends object> implements ConfigStorage<Config> {
  /** The entry goes into the teacher's own copy: nobody is signed in, or the cloud can't be reached. */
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

  /** A record that isn't there has no entries; neither has one that can't be read, also when it is tried again. */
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

  /** The settings with which this window opens. The record hears of them with their first change. */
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
