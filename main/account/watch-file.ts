import { statSync } from 'node:fs';
import { setTimeout as wait } from 'node:timers/promises';
import type { Remover } from '#common';

export type FileEvent = 'added' | 'changed' | 'removed';

const INTERVAL = 1000;
/** A change is reported once the file's size has been stable for this long: another app may still be writing. */
const REST = 1000;
const LOOK = 100;

/**
 * Watches one file by polling, which works in every kind of folder. A file that exists already is reported as added.
 */
export function watchFile(path: string, tell: (event: FileEvent) => void): Remover {
  let watching = true;
  let known: string | undefined;
  const look = async () => {
    let seen = lookAt(path);
    if (seen === known) return;
    if (seen !== undefined && known !== undefined) {
      await rest(path);
      seen = lookAt(path);
    }
    if (!watching) return;
    const event = seen === undefined ? 'removed' : known === undefined ? 'added' : 'changed';
    // Remember this state before reporting it, so that a later change is a new event.
    known = seen;
    tell(event);
  };
  const watch = async () => {
    let complaint = '';
    while (watching) {
      try {
        await look();
        complaint = '';
      } catch (error) {
        // A network folder may be away for hours, so the same error is logged only once.
        if (complaint !== String(error)) console.error(`Watcher error: ${error}`);
        complaint = String(error);
      }
      await pause(INTERVAL);
    }
  };
  void watch();
  return () => {
    watching = false;
  };
}

async function rest(path: string): Promise<void> {
  let size = sizeOf(path);
  for (let rested = 0; rested < REST; rested += LOOK) {
    await pause(LOOK);
    const now = sizeOf(path);
    if (now !== size) rested = 0;
    size = now;
  }
}

/** Returns a text that differs after every write; undefined if there is no file. */
function lookAt(path: string): string | undefined {
  const stats = statSync(path, { throwIfNoEntry: false });
  return stats && `${stats.mtimeMs} ${stats.ino} ${stats.size}`;
}

function sizeOf(path: string): number | undefined {
  return statSync(path, { throwIfNoEntry: false })?.size;
}

/** Waits without keeping the process alive. */
function pause(milliseconds: number): Promise<void> {
  return wait(milliseconds, undefined, { ref: false });
}
