import { statSync } from 'node:fs';
import { setTimeout as wait } from 'node:timers/promises';
import type { Remover } from '#common';

export type FileEvent = 'added' | 'changed' | 'removed';

const INTERVAL = 1000;
/** Somebody may still be writing: a file counts once its size has rested for so long. */
const REST = 1000;
const LOOK = 100;

/** Polls one file, which works in every kind of folder. A file that is there already is told as added. */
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
    // Noted before it is told: what changes from now on is another event.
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
        // A folder on the network may be away for hours, and come back.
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

/** Differs after every write; nothing when there is no file. */
function lookAt(path: string): string | undefined {
  const stats = statSync(path, { throwIfNoEntry: false });
  return stats && `${stats.mtimeMs} ${stats.ino} ${stats.size}`;
}

function sizeOf(path: string): number | undefined {
  return statSync(path, { throwIfNoEntry: false })?.size;
}

/** Waits without keeping the process alive for it. */
function pause(milliseconds: number): Promise<void> {
  return wait(milliseconds, undefined, { ref: false });
}
