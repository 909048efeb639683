/** Where the hub keeps texts by key. */
export interface HubBackend {
  /** The stored text, or null when there is none. */
  getItem(key: string): Promise<string | null>;
  setItem(key: string, text: string): Promise<void>;
  removeItem(key: string): Promise<void>;
  dispose?(): void | Promise<void>;
}

/** Keeps everything for the life of the process. */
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

/** The part of a backend whose keys begin with "<prefix>/". */
export function prefixedBackendView(backend: HubBackend, prefix: string): HubBackend {
  return {
    getItem: (key) => backend.getItem(`${prefix}/${key}`),
    setItem: (key, text) => backend.setItem(`${prefix}/${key}`, text),
    removeItem: (key) => backend.removeItem(`${prefix}/${key}`),
  };
}
