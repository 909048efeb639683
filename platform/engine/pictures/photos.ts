import type { Size } from '#common';
import { ImportError } from '../import/importer.ts';
import { inWorker, Remote } from '../remote/remote.ts';
import type { PhotoCalls } from './photo-worker.ts';
import type { PictureSource } from './source.ts';

/** Maximum number of pixels of a photo. Decoded, each takes four bytes, however small the file is. */
const maxPixels = 120e6;

const worker = new Remote<PhotoCalls>(async () =>
  inWorker(new Worker(new URL('./photo-worker.ts', import.meta.url), { type: 'module' })),
);

/** Photos and other raster images. */
export const photos: PictureSource = {
  parallel: 3,
  isVector: false,
  isOpaque: false,

  async measure({ content }) {
    const size = await sizeOf(content);
    if (size.width * size.height > maxPixels) throw new ImportError('tooLarge');
    return size;
  },

  draw: (file, _page, size, extent) => worker.call('draw', { file, size, extent }),
};

/** Reads the size of a picture. Browsers do that without decoding it. */
function sizeOf(content: Blob): Promise<Size> {
  const image = new Image();
  const address = URL.createObjectURL(content);
  return new Promise<Size>((resolve, reject) => {
    image.onload = () => resolve({ width: image.naturalWidth, height: image.naturalHeight });
    image.onerror = () => reject(new ImportError('damaged'));
    image.src = address;
  }).finally(() => URL.revokeObjectURL(address));
}
