import type { HubBackend } from './hub-backend.ts';

/** The stored record of a persisted store, as JSON under the store's name. */
export interface PersistedStoreRecord<State = unknown> {
  state: State;
  version?: number;
}

export interface StoreRules<State> {
  /** The version that stored records must have; 0 when left out. */
  version?: number;
  /** Returns the part of the state that is stored. */
  partialize?: (state: State) => Partial<State>;
  /** Delays the first read until `rehydratePersistence` is called. */
  skipHydration?: boolean;
  onRehydrateStorage?: (state: State) => ((state?: State, error?: unknown) => void) | undefined;
  migrate?: (state: unknown, version: number) => Partial<State> | Promise<Partial<State>>;
  /** Merges a stored state into the current one; by default field by field. */
  merge?: (saved: Partial<State> | undefined, current: State) => State;
}

/** The options for a store's persistence. */
export interface PersistOptions<State> extends StoreRules<State> {
  name: string;
  storage: {
    getItem(name: string): Promise<PersistedStoreRecord | null>;
    setItem(name: string, record: PersistedStoreRecord): Promise<void>;
    removeItem(name: string): Promise<void>;
  };
}

export interface StorageBridge<State> {
  getPersistOptions(): PersistOptions<State>;
  dispose?(): void;
}

export interface PersistedSyncStorageOptions<State> extends StoreRules<State> {
  persistence: HubBackend;
  name: string;
}

/** Binds a store to a backend. The backend's failures are logged and never reach the store. */
export class PersistedSyncStorage<State extends object = Record<string, unknown>> implements StorageBridge<State> {
  readonly #options: PersistedSyncStorageOptions<State>;
  #lastWrite: Promise<void> = Promise.resolve();
  #disposed = false;
  #suspended = false;

  constructor(options: PersistedSyncStorageOptions<State>) {
    this.#options = options;
  }

  async getItem(key: string): Promise<string | null> {
    if (this.#disposed) {
      console.warn(`PersistedSyncStorage: read of "${key}" after dispose - ignored`);
      return null;
    }
    try {
      return (await this.#options.persistence.getItem(key)) ?? null;
    } catch (error) {
      console.error(`PersistedSyncStorage: error reading "${key}":`, error);
      return null;
    }
  }

  setItem(key: string, text: string): Promise<void> {
    return this.#write('write', 'writing', key, () => this.#options.persistence.setItem(key, text));
  }

  removeItem(key: string): Promise<void> {
    return this.#write('removal', 'removing', key, () => this.#options.persistence.removeItem(key));
  }

  dispose(): void {
    this.#disposed = true;
  }

  /** Finishes the present write and ignores later changes, because another state is about to be loaded. */
  async suspend(): Promise<void> {
    this.#suspended = true;
    await this.#lastWrite;
  }

  resume(): void {
    this.#suspended = false;
  }

  getPersistOptions(): PersistOptions<State> {
    const { persistence, ...rules } = this.#options;
    return {
      ...rules,
      storage: {
        getItem: async (name) => parseRecord(name, await this.getItem(name)),
        setItem: (name, record) => this.setItem(name, JSON.stringify(record)),
        removeItem: (name) => this.removeItem(name),
      },
    };
  }

  /** Queues a write, because a backend may take longer for an older state than for the newest. */
  #write(what: string, doing: string, key: string, action: () => Promise<void>): Promise<void> {
    if (this.#disposed) {
      console.warn(`PersistedSyncStorage: ${what} of "${key}" after dispose - ignored`);
      return Promise.resolve();
    }
    if (this.#suspended) return Promise.resolve();
    this.#lastWrite = this.#lastWrite
      .then(action)
      .catch((error) => console.error(`PersistedSyncStorage: error ${doing} "${key}":`, error));
    return this.#lastWrite;
  }
}

function parseRecord(name: string, text: string | null): PersistedStoreRecord | null {
  if (text === null) return null;
  try {
    const record = JSON.parse(text) as PersistedStoreRecord | null;
    return typeof record?.state === 'object' && record.state !== null ? record : null;
  } catch {
    // The parser's own error message would quote the text, which may come from an encrypted file.
    console.error(`PersistedSyncStorage: error reading "${name}": not JSON`);
    return null;
  }
}
