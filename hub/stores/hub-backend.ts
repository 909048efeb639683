/** A storage for texts by key. */
export interface HubBackend {
  /** Returns the stored text, or null if there is none. */
  getItem(key: string): Promise<string | null>;
  setItem(key: string, text: string): Promise<void>;
  removeItem(key: string): Promise<void>;
  dispose?(): void | Promise<void>;
}

/** Stores everything in memory, until the process ends. */
export class MemoryHubBackend implements HubBackend {
  readonly #texts = new Map<string, string>();

  async getItem(key: string): Promise<string | null> {
    return this.#texts.get(key) ?? null;
  }

  async setItem(key: string, text: string): Promise<void> {
    this.#texts.set(key, text);
  }

  async removeItem(key: string): Promise<void> {
    this.#texts.delete(key);
  }

  dump(): Record<string, string> {
    return Object.fromEntries(this.#texts);
  }
}

/** Returns a view of the backend's keys that begin with "<prefix>/". */
export function prefixedBackendView(backend: HubBackend, prefix: string): HubBackend {
  return {
    getItem: (key) => backend.getItem(`${prefix}/${key}`),
    setItem: (key, text) => backend.setItem(`${prefix}/${key}`, text),
    removeItem: (key) => backend.removeItem(`${prefix}/${key}`),
  };
}
