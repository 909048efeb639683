import { closeSync, fsyncSync, linkSync, openSync, readdirSync, renameSync, rmSync, writeFileSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { retryWhileHeld } from './held-files.ts';

/** Only this user reads what the suite keeps. */
const mode = 0o600;

const unfinished = /\.\d+\.new$/;

/** Puts a new file in the place of an old one. Whatever happens meanwhile, one of the two stands there, whole. */
export function replaceFile(path: string, content: string | Uint8Array): void {
  writeBeside(path, content, (fresh) => renameSync(fresh, path));
}

/** Answers false, and leaves the file alone, when there is one already: of several that start at once, one wins. */
export function createFile(path: string, content: string | Uint8Array): boolean {
  try {
    writeBeside(path, content, (fresh) => linkSync(fresh, path));
    return true;
  } catch (error) {
    if ((error as NodeJS.ErrnoException).code === 'EEXIST') return false;
    throw error;
  }
}

/** Takes away what a process that ended in the middle of writing has left in a folder. Nobody may be writing there. */
export function removeUnfinishedFiles(folder: string): void {
  for (const name of readdirSync(folder)) if (unfinished.test(name)) remove(join(folder, name));
}

function writeBeside(path: string, content: string | Uint8Array, putInPlace: (fresh: string) => void): void {
  const fresh = `${path}.${process.pid}.new`;
  try {
    const file = retryWhileHeld(() => openSync(fresh, 'w', mode));
    try {
      writeFileSync(file, content);
      fsyncSync(file);
    } finally {
      closeSync(file);
    }
    retryWhileHeld(() => putInPlace(fresh));
  } finally {
    remove(fresh);
  }
  syncFolder(dirname(path));
}

function remove(path: string): void {
  retryWhileHeld(() => rmSync(path, { force: true }));
}

/** Without it a power cut may leave a file empty that was just written. */
export function syncFile(path: string): void {
  // Windows syncs nothing that is only open for reading.
  sync(path, 'r+');
}

/** Without it a power cut may take back the new name, though not the file. Windows has no such call, nor the need. */
export function syncFolder(path: string): void {
  if (process.platform !== 'win32') sync(path, 'r');
}

function sync(path: string, flags: 'r' | 'r+'): void {
  const opened = openSync(path, flags);
  try {
    fsyncSync(opened);
  } finally {
    closeSync(opened);
  }
}
