import type { Size } from '#common';
import { pictureOf } from '../media/element.ts';
import type { RasterFile } from './raster.ts';
import { rasterize } from './raster.ts';
import type { PictureSource } from './source.ts';

/** Frames of videos. The number of a frame's page is its time in milliseconds. */
export const films: PictureSource = {
  parallel: 1,
  isVector: false,
  isOpaque: true,
  measure: (file, page) => withPicture(file, page, ({ width, height }) => ({ width, height })),
  draw: (file, page, size, extent) => withPicture(file, page, (picture) => rasterize(picture, size, extent)),
};

async function withPicture<Result>(
  { content }: RasterFile,
  page: number,
  use: (picture: ImageBitmap & Size) => Result,
): Promise<Result> {
  const picture = await pictureOf(content, page / 1000);
  try {
    return use(picture);
  } finally {
    picture.close();
  }
}
