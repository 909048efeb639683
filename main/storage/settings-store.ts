import { readFileSync, renameSync } from 'node:fs';
import { join } from 'node:path';
import { replaceFile } from '#common/node';
import { shell } from '#platform/shell';
import { writeFailures } from './write-failures.ts';

/** Settings of this installation that aren't secret, each under its own key, in one JSON file. */
export const settingsStore = {
  /** Returns undefined if the setting or the file can't be read, because no setting is worth an error. */
  get(key: string): unknown {
    try {
      const settings = read();
      return Object.hasOwn(settings, key) ? settings[key] : undefined;
    } catch (error) {
      console.error(`The setting "${key}" could not be read:`, error);
      return undefined;
    }
  },

  set(key: string, value: unknown): void {
    try {
      replaceFile(path(), JSON.stringify({ ...read(), [key]: value }, undefined, 2));
    } catch (error) {
      console.error(`The setting "${key}" could not be stored:`, error);
      writeFailures.emit('failed', 'settings.json', String(error));
    }
  },
};

function path(): string {
  return join(shell().application.folder('user-data'), 'settings.json');
}

function read(): Record<string, unknown> {
  let text: string;
  try {
    text = readFileSync(path(), 'utf8');
  } catch (error) {
    // Rethrow other errors: treating them as empty would overwrite all other settings.
    if ((error as NodeJS.ErrnoException).code === 'ENOENT') return {};
    throw error;
  }
  try {
    const settings: unknown = JSON.parse(text);
    if (typeof settings === 'object' && settings && !Array.isArray(settings))
      return settings as Record<string, unknown>;
  } catch {
    // The file is damaged. It is renamed below, and a new one begins.
  }
  renameSync(path(), `${path()}.damaged-${Date.now()}`);
  return {};
}
