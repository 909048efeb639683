import type { StoreApi } from 'zustand/vanilla';
import type { PersistedStoreRecord, PersistOptions } from './persisted-sync-storage.ts';

/**
 * Stores the state of a container. Changes made before the stored record has been read are only written afterwards,
 * merged into it, because they would overwrite the last run's state otherwise.
 */
export class StorePersistence<State extends object> {
  readonly #container: StoreApi<State>;
  readonly #options: PersistOptions<State>;
  #reading = 0;
  #hydrated = false;
  #firstRead: Promise<void> | undefined;
  #unsaved = false;

  constructor(container: StoreApi<State>, options: PersistOptions<State>) {
    this.#container = container;
    this.#options = options;
  }

  /** Whether the first read of the stored record has finished. */
  get hydrated(): boolean {
    return this.#hydrated;
  }

  /** Settles with the first read; undefined if none was started. */
  get firstRead(): Promise<void> | undefined {
    return this.#firstRead;
  }

  save(): void {
    if (this.#reading > 0) {
      this.#unsaved = true;
      return;
    }
    const { name, storage, partialize, version = 0 } = this.#options;
    const state = this.#container.getState();
    void storage.setItem(name, { state: partialize ? partialize(state) : state, version });
  }

  hydrate(): Promise<void> {
    const read = this.#takeUpStored();
    this.#firstRead ??= read;
    return read;
  }

  /** Returns the stored state; undefined if it has another version and can't be migrated. */
  async read(): Promise<Partial<State> | undefined> {
    const { name, storage, migrate, version = 0 } = this.#options;
    const record: PersistedStoreRecord | null = await storage.getItem(name);
    if (!record) return undefined;
    const stored = record.version ?? 0;
    if (stored === version) return record.state as Partial<State>;
    return migrate?.(record.state, stored);
  }

  clear(): Promise<void> {
    this.#unsaved = false;
    return this.#options.storage.removeItem(this.#options.name);
  }

  async #takeUpStored(): Promise<void> {
    const told = this.#options.onRehydrateStorage?.(this.#container.getState());
    this.#reading += 1;
    try {
      const saved = await this.read();
      const current = this.#container.getState();
      const { merge } = this.#options;
      if (merge || saved) this.#container.setState(merge ? merge(saved, current) : { ...current, ...saved }, true);
      told?.(this.#container.getState());
    } catch (error) {
      console.error(`Error reading the stored state "${this.#options.name}":`, error);
      told?.(undefined, error);
    } finally {
      this.#reading -= 1;
      this.#hydrated = true;
      if (this.#unsaved && this.#reading === 0) {
        this.#unsaved = false;
        this.save();
      }
    }
  }
}
