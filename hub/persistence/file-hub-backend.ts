import { existsSync, mkdirSync, readFileSync, rmSync } from 'node:fs';
import { join } from 'node:path';
import { replaceFile } from '#common/node';
import type { HubBackend } from '#hub';

/**
 * Stores each key in a file. The file calls are synchronous, so each operation is complete when its promise settles.
 */
export class FileHubBackend implements HubBackend {
  readonly #directory: () => string;

  constructor({ directory }: { directory: string | (() => string) }) {
    this.#directory = typeof directory === 'string' ? () => directory : directory;
  }

  async getItem(key: string): Promise<string | null> {
    const file = this.#file(key);
    return existsSync(file) ? readFileSync(file, 'utf8') : null;
  }

  /** Replaces a text atomically, even if the process ends in the middle. */
  async setItem(key: string, text: string): Promise<void> {
    mkdirSync(this.#directory(), { recursive: true });
    replaceFile(this.#file(key), text);
  }

  async removeItem(key: string): Promise<void> {
    rmSync(this.#file(key), { force: true });
  }

  #file(key: string): string {
    return join(this.#directory(), `qvn-hub.${key.replace(/[^A-Za-z0-9._-]/g, '_')}`);
  }
}
