import type { Size } from '#common';
import { pictureOf } from '../media/element.ts';
import type { RasterFile } from './raster.ts';
import { rasterize } from './raster.ts';
import type { PictureSource } from './source.ts';

/** Pictures from videos. */
export const films: PictureSource = {
  parallel: 1,
  isVector: false,
  isOpaque: true,
  measure: (file, time) => withPicture(file, time, ({ width, height }) => ({ width, height })),
  draw: (file, time, size, extent) => withPicture(file, time, (picture) => rasterize(picture, size, extent)),
};

async function withPicture<Result>(
  { content }: RasterFile,
  time: number,
  use: (picture: ImageBitmap & Size) => Result,
): Promise<Result> {
  const picture = await pictureOf(content, time / 1000);
  try {
    return use(picture);
  } finally {
    picture.close();
  }
}
