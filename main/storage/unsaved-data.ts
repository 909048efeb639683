/** How long until a write that has failed is tried again. */
const RETRY_INTERVAL = 5000;

/** Tries once more to write its data. Returns whether that worked. */
type Retry = () => boolean;

const retries = new Set<Retry>();
let timer: ReturnType<typeof setInterval> | undefined;

/** Calls `retry` every few seconds, and at the end of the suite, until it has worked. */
export function retryUntilSaved(retry: Retry): void {
  retries.add(retry);
  timer ??= setInterval(saveUnsavedData, RETRY_INTERVAL).unref();
}

/** Writes what couldn't be written before, for example because the disk was full. */
export function saveUnsavedData(): void {
  for (const retry of retries) if (retry()) retries.delete(retry);
  if (retries.size > 0) return;
  clearInterval(timer);
  timer = undefined;
}
