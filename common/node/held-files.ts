/** What Windows says of a file that another program holds. */
const held = new Set(['EPERM', 'EACCES', 'EBUSY']);

const timeout = 1000;

/**
 * Does something to a file, and does it again while a virus scanner or an indexer holds it: on Windows nobody else can
 * move, replace or delete it for these few milliseconds. Elsewhere the same errors mean that this user may not.
 */
export function retryWhileHeld<Result>(work: () => Result): Result {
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

/** Stops this thread. */
export function pause(milliseconds: number): void {
  Atomics.wait(new Int32Array(new SharedArrayBuffer(4)), 0, 0, milliseconds);
}
