import { readFileSync, renameSync } from 'node:fs';
import { join } from 'node:path';
import { replaceFile } from '#common/node';
import { shell } from '#platform/shell';
import { writeFailures } from './write-failures.ts';

/** Small facts of this installation that are no secret, each under a key of its own, in one JSON file. */
export const settingsStore = {
  /** Nothing when the setting, or the whole file, can't be had: no setting is worth stopping for. */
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
    // Any other failure must not end in a file that holds one setting only.
    if ((error as NodeJS.ErrnoException).code === 'ENOENT') return {};
    throw error;
  }
  try {
    const settings: unknown = JSON.parse(text);
    if (typeof settings === 'object' && settings && !Array.isArray(settings))
      return settings as Record<string, unknown>;
  } catch {
    // Damaged: kept beside, and a fresh one begins.
  }
  renameSync(path(), `${path()}.damaged-${Date.now()}`);
  return {};
}
