import type { Size } from '#common';
import { firstPictureOf } from '../media/element.ts';
import type { RasterFile } from './raster.ts';
import { rasterize } from './raster.ts';
import type { PictureSource } from './source.ts';

/** The first frames of videos. */
export const films: PictureSource = {
  parallel: 1,
  isVector: false,
  isOpaque: true,
  measure: (file) => withPicture(file, ({ width, height }) => ({ width, height })),
  draw: (file, _page, size, extent) => withPicture(file, (picture) => rasterize(picture, size, extent)),
};

async function withPicture<Result>(
  { content }: RasterFile,
  use: (picture: ImageBitmap & Size) => Result,
): Promise<Result> {
  const picture = await firstPictureOf(content);
  try {
    return use(picture);
  } finally {
    picture.close();
  }
}
