import type { HubBackend } from '../stores/hub-backend.ts';
import type { Plugin } from './plugin.ts';

const indexKey = 'index';

/**
 * The list of channels whose state is stored. The list is always in the hub's own files, wherever the states themselves
 * are.
 */
export class PersistedChannels {
  readonly #channels = new Set<string>();
  readonly #files: () => HubBackend | undefined;
  readonly #plugin: Plugin;
  #lastWrite: Promise<void> = Promise.resolve();

  constructor(files: () => HubBackend | undefined, plugin: Plugin) {
    this.#files = files;
    this.#plugin = plugin;
  }

  has(channel: string): boolean {
    return this.#channels.has(channel);
  }

  all(): string[] {
    return [...this.#channels];
  }

  add(channel: string): void {
    if (this.#channels.has(channel)) return;
    this.#channels.add(channel);
    void this.#write();
  }

  async remove(channels: readonly string[]): Promise<void> {
    const known = channels.filter((channel) => this.#channels.delete(channel));
    if (known.length > 0) await this.#write();
  }

  forget(): void {
    this.#channels.clear();
  }

  /** Reads the list that the last run has stored. */
  async restore(): Promise<string[]> {
    try {
      const text = await this.#files()?.getItem(indexKey);
      if (!text) return [];
      const index = JSON.parse(text) as { v?: unknown; channels?: unknown } | null;
      if (index?.v !== 1 || !Array.isArray(index.channels)) {
        this.#plugin.logWarn('Ignoring persisted-channel index with unknown shape');
        return [];
      }
      const channels = index.channels.filter((channel) => typeof channel === 'string');
      for (const channel of channels) this.#channels.add(channel);
      this.#plugin.log('Restored persisted channels from index');
      return channels;
    } catch (error) {
      this.#plugin.logError('Failed to restore the persisted-channel index', error);
      return [];
    }
  }

  /**
   * Writes the list. Writes run one after the other, each with the list at that time, so that an older list is never
   * written last.
   */
  #write(): Promise<void> {
    this.#lastWrite = this.#lastWrite
      .then(() => this.#files()?.setItem(indexKey, JSON.stringify({ v: 1, channels: this.all() })))
      .catch((error) => this.#plugin.logError('Failed to write the persisted-channel index', error));
    return this.#lastWrite;
  }
}
