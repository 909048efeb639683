import { inWorker, Remote } from '../remote/remote.ts';
import type { EncodingCalls } from './encode-picture-worker.ts';

const worker = new Remote<EncodingCalls>(async () =>
  inWorker(new Worker(new URL('./encode-picture-worker.ts', import.meta.url), { type: 'module' })),
);

/**
 * Encodes a picture in a worker: on the page, browsers wait up to a second for an idle moment first. Rejects if the
 * browser can't, as when the picture is too large.
 */
export async function encodePicture(
  source: HTMLCanvasElement | ImageBitmap,
  type = 'image/png',
  quality?: number,
): Promise<Blob> {
  const image = source instanceof ImageBitmap ? source : await createImageBitmap(source);
  return worker.call('encode', { image, type, quality }).finally(() => image.close());
}
