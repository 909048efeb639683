import type { Size } from '#common';
import type { Box } from '../boxes.ts';
import type { FileHash } from '../records/index.ts';

/** A file to be drawn as a picture. Its id allows caching. */
export interface RasterFile {
  readonly id: FileHash;
  readonly content: Blob;
}

/** A part of a picture in its own units, and the number of pixels per unit. */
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

/**
 * Draws a part of an image on a canvas that fits it. `size` is the picture's size, which the image's own size may
 * differ from.
 */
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
