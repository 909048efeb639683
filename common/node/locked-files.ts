/** Error codes on Windows for a file that another program has open. */
const held = new Set(['EPERM', 'EACCES', 'EBUSY']);

const timeout = 1000;

/**
 * Runs a file operation, and retries it while a virus scanner or an indexer has the file open: for these few
 * milliseconds, Windows lets nobody else move, replace or delete it. On other systems the same errors mean that
 * permission is missing, so there is no retry.
 */
export function retryWhileLocked<Result>(work: () => Result): Result {
  for (let waited = 0, next = 5; ; next *= 2) {
    try {
      return work();
    } catch (error) {
      const isHeld = process.platform === 'win32' && held.has((error as NodeJS.ErrnoException).code ?? '');
      if (!isHeld || waited >= timeout) throw error;
    }
    pause(Math.min(next, timeout - waited));
    waited += next;
  }
}

/** Blocks this thread. */
export function pause(milliseconds: number): void {
  Atomics.wait(new Int32Array(new SharedArrayBuffer(4)), 0, 0, milliseconds);
}
