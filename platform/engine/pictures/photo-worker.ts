/// <reference lib="webworker" />
import type { Size } from '#common';
import { connectCalls, type MessageEndpoint } from '../remote/calls.ts';
import { type Extent, type RasterFile, rasterize } from './raster.ts';

/** Decodes photos, and scales them to the size at which they are shown. */
const calls = {
  async draw({ file, size, extent }: { file: RasterFile; size: Size; extent: Extent }): Promise<ImageBitmap> {
    return rasterize(await unpack(file), size, extent);
  },
};

export type PhotoCalls = typeof calls;

/**
 * How long the last photo stays decoded: zooming in soon needs it sharper. Not longer, because it may take hundreds of
 * megabytes.
 */
const pause = 5000;
let last: { readonly id: string; readonly image: Promise<ImageBitmap> } | undefined;
let timer: ReturnType<typeof setTimeout> | undefined;

function unpack({ id, content }: RasterFile): Promise<ImageBitmap> {
  if (last?.id !== id) {
    forget();
    last = { id, image: createImageBitmap(content) };
  }
  clearTimeout(timer);
  timer = setTimeout(forget, pause);
  return last.image;
}

function forget(): void {
  last?.image.then(
    (image) => image.close(),
    () => {},
  );
  last = undefined;
}

connectCalls(globalThis as unknown as MessageEndpoint, calls);
