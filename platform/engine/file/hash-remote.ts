import { inWorker, Remote } from '../remote/remote.ts';
import type { HashCalls } from './hash-worker.ts';

/** Reads files from their beginning to their end, while hands draw. */
export const hashWorker = new Remote<HashCalls>(async () =>
  inWorker(new Worker(new URL('./hash-worker.ts', import.meta.url), { type: 'module' })),
);

/** Nobody notices how long this takes. */
const short = 2 ** 20;

/** So much at a time: other files have their turn, and no part takes too long. */
export const partLength = 2 ** 26;

/** Where there are no workers, nobody draws either. */
export function isReadHere({ size }: Blob): boolean {
  return size <= short || typeof Worker === 'undefined';
}
