import type { FileHash } from '../records/index.ts';
import { hashWorker, isReadHere, partLength } from './hash-remote.ts';
import { beginMd5, endMd5, mixPart } from './md5.ts';
import { bytesOf } from './pieces.ts';

/** The MD5 of a file that may be larger than the memory. This doesn't delay drawing. */
export async function md5Of(file: Blob): Promise<FileHash> {
  const whole = file.size - (file.size % 64);
  const isHere = isReadHere(file);
  let state = beginMd5();
  for (let at = 0; at < whole; at += partLength) {
    const next = { state, part: file.slice(at, Math.min(at + partLength, whole)) };
    state = await (isHere ? mixPart(next) : hashWorker.call('mixPart', next));
  }
  return endMd5(state, await bytesOf(file.slice(whole)), file.size);
}
