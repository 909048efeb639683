/**
 * The current settings of each open window of an app, in the browser storage that the windows share. A new window
 * copies the settings of the one that it was opened from.
 */
export class WindowMirror<Config extends object> {
  readonly #key: string;
  readonly #storage: Storage;

  constructor(key: string, storage: Storage) {
    this.#key = key;
    this.#storage = storage;
  }

  get(windowId: number): Config | undefined {
    return this.#read()[windowId];
  }

  set(windowId: number, config: Config): void {
    this.#write({ ...this.#read(), [windowId]: config });
  }

  /** Deletes entries of closed windows. Otherwise a new window with the same id would find them. */
  keepOnly(windowIds: readonly number[]): void {
    const open = windowIds.map(String);
    const entries = Object.entries(this.#read());
    const kept = entries.filter(([id]) => open.includes(id));
    if (kept.length < entries.length) this.#write(Object.fromEntries(kept));
  }

  #read(): Record<string, Config> {
    try {
      return JSON.parse(this.#storage.getItem(this.#key) ?? '{}');
    } catch (error) {
      console.error(`The settings of the open windows in ${this.#key} can't be read`, error);
      return {};
    }
  }

  #write(configs: Record<string, Config>): void {
    try {
      this.#storage.setItem(this.#key, JSON.stringify(configs));
    } catch (error) {
      console.error(`The settings of the open windows in ${this.#key} can't be kept`, error);
    }
  }
}
