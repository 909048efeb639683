import type { Size } from '#common';
import type { Box } from '../boxes.ts';
import type { FileHash } from '../records/index.ts';

/** A file, for those who draw pictures of files. They know it again by its id. */
export interface RasterFile {
  readonly id: FileHash;
  readonly content: Blob;
}

/** A part of a picture, in its own units, and how many pixels each of them becomes. */
export interface Extent {
  readonly box: Box;
  readonly scale: number;
}

export function pixelsOf({ box, scale }: Extent): Size {
  return {
    width: Math.max(1, Math.round((box.right - box.left) * scale)),
    height: Math.max(1, Math.round((box.bottom - box.top) * scale)),
  };
}

/** Draws part of an image, whose own size may be another than that of the picture, on a canvas that just holds it. */
export function rasterize(image: CanvasImageSource & Size, size: Size, extent: Extent): ImageBitmap {
  const { width, height } = pixelsOf(extent);
  const canvas = new OffscreenCanvas(width, height);
  const context = canvas.getContext('2d')!;
  context.imageSmoothingQuality = 'high';
  const { left, top, right, bottom } = extent.box;
  const [x, y] = [image.width / size.width, image.height / size.height];
  context.drawImage(image, left * x, top * y, (right - left) * x, (bottom - top) * y, 0, 0, width, height);
  return canvas.transferToImageBitmap();
}
