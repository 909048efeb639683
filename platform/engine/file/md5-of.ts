import type { FileHash } from '../records/index.ts';
import { inWorker, Remote } from '../remote/remote.ts';
import { beginMd5, endMd5, mixPart } from './md5.ts';
import type { Md5Calls } from './md5-worker.ts';
import { bytesOf } from './pieces.ts';

const worker = new Remote<Md5Calls>(async () =>
  inWorker(new Worker(new URL('./md5-worker.ts', import.meta.url), { type: 'module' })),
);

/** Nobody notices how long this takes. */
const short = 2 ** 20;

/** So much at a time: other files have their turn, and no part takes too long. */
const partLength = 2 ** 26;

/** The MD5 of a file that may be larger than the memory. A hand that draws meanwhile doesn't wait for it. */
export async function md5Of(file: Blob): Promise<FileHash> {
  const whole = file.size - (file.size % 64);
  // Where there are no workers, nobody draws either.
  const isHere = file.size <= short || typeof Worker === 'undefined';
  let state = beginMd5();
  for (let at = 0; at < whole; at += partLength) {
    const next = { state, part: file.slice(at, Math.min(at + partLength, whole)) };
    state = await (isHere ? mixPart(next) : worker.call('mixPart', next));
  }
  return endMd5(state, await bytesOf(file.slice(whole)), file.size);
}
