import { existsSync, mkdirSync, readdirSync, readFileSync, rmSync, statSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import type { StoreResult } from '#bridge';
import { cleanFileName, replaceFile } from '#common/node';
import { shell } from '#platform/shell';

const ENDING = '.zenthra';

/** Stores one whiteboard document for each user, as a file. Only the web app knows its format. */
export const zenthraDocuments = {
  /** Keeps the previous document until the new one is completely written. */
  save(prefix: string, name: string, bytes: Uint8Array): StoreResult {
    if (/[/\\\0]/.test(name) || name === '.' || name === '..') {
      return { success: false, message: 'This is no name for a document' };
    }
    return attempt(() => {
      const folder = ensureFolder();
      const file = join(folder, `${prefix}_${cleanFileName(name)}${ENDING}`);
      replaceFile(file, bytes);
      // Some file systems change the spelling of a name, so compare inode numbers to find the new document.
      const { ino } = statSync(file);
      const others = documentsOf(prefix).map((other) => join(folder, other));
      for (const other of others) if (statSync(other).ino !== ino) rmSync(other, { force: true });
    });
  },

  /** Returns the newest document. There are two if the suite ended before it could delete the previous one. */
  read(prefix: string): StoreResult & { data?: Uint8Array; filename?: string } {
    let found: { data: Uint8Array; filename: string } | undefined;
    const result = attempt(() => {
      const [newest] = documentsOf(prefix)
        .map((file) => ({ file, time: statSync(join(folderPath(), file)).mtimeMs }))
        .sort((one, other) => other.time - one.time);
      if (!newest) throw new Error('Dorideruzu file does not exist');
      const filename = newest.file.slice(prefix.length + 1, -ENDING.length);
      found = { data: new Uint8Array(readFileSync(join(folderPath(), newest.file))), filename };
    });
    return { ...result, ...found };
  },

  delete(prefix: string): StoreResult {
    return attempt(() => {
      for (const file of documentsOf(prefix)) rmSync(join(folderPath(), file), { force: true });
    });
  },
};

function folderPath(): string {
  return join(shell().application.folder('user-data'), 'Zenthra');
}

function ensureFolder(): string {
  const folder = folderPath();
  mkdirSync(folder, { recursive: true });
  if (!existsSync(join(folder, '.keep'))) writeFileSync(join(folder, '.keep'), '');
  return folder;
}

function documentsOf(prefix: string): string[] {
  if (!existsSync(folderPath())) return [];
  return readdirSync(folderPath()).filter((file) => file.startsWith(`${prefix}_`) && file.endsWith(ENDING));
}

function attempt(work: () => void): StoreResult {
  try {
    work();
    return { success: true };
  } catch (error) {
    return { success: false, message: (error as Error).message };
  }
}
