import { closeSync, fsyncSync, linkSync, openSync, readdirSync, renameSync, rmSync, writeFileSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { retryWhileLocked } from './locked-files.ts';

/** Only this user can read the suite's files. */
const mode = 0o600;

const unfinished = /\.\d+\.new$/;

/** Replaces a file atomically: after a crash, either the old or the new one exists, complete. */
export function replaceFile(path: string, content: string | Uint8Array): void {
  writeBeside(path, content, (fresh) => renameSync(fresh, path));
}

/** Errors of a drive that has no hard links, such as many memory sticks. */
const withoutLinks: readonly unknown[] = ['EPERM', 'ENOTSUP', 'EOPNOTSUPP', 'ENOSYS', 'EISDIR', 'EINVAL'];

/**
 * Returns false, and doesn't change the file, if it already exists. If several processes try at the same time, only one
 * succeeds. On a drive without hard links, the others may see the file before it has its content.
 */
export function createFile(path: string, content: string | Uint8Array): boolean {
  try {
    try {
      writeBeside(path, content, (fresh) => linkSync(fresh, path));
    } catch (error) {
      if (!withoutLinks.includes((error as NodeJS.ErrnoException).code)) throw error;
      write(path, 'wx', content);
      syncFolder(dirname(path));
    }
    return true;
  } catch (error) {
    if ((error as NodeJS.ErrnoException).code === 'EEXIST') return false;
    throw error;
  }
}

/**
 * Deletes files that a process has left behind when it ended while writing. No other process may be writing to the
 * folder.
 */
export function removeUnfinishedFiles(folder: string): void {
  for (const name of readdirSync(folder)) if (unfinished.test(name)) remove(join(folder, name));
}

function writeBeside(path: string, content: string | Uint8Array, putInPlace: (fresh: string) => void): void {
  const fresh = `${path}.${process.pid}.new`;
  try {
    write(fresh, 'w', content);
    retryWhileLocked(() => putInPlace(fresh));
  } finally {
    remove(fresh);
  }
  syncFolder(dirname(path));
}

function write(path: string, flags: 'w' | 'wx', content: string | Uint8Array): void {
  const file = retryWhileLocked(() => openSync(path, flags, mode));
  try {
    writeFileSync(file, content);
    fsyncSync(file);
  } finally {
    closeSync(file);
  }
}

function remove(path: string): void {
  retryWhileLocked(() => rmSync(path, { force: true }));
}

/**
 * Writes a folder's names to the disk. Otherwise a new name may be lost after a power cut. Windows neither has nor
 * needs this.
 */
export function syncFolder(path: string): void {
  if (process.platform === 'win32') return;
  const opened = openSync(path, 'r');
  try {
    fsyncSync(opened);
  } finally {
    closeSync(opened);
  }
}
