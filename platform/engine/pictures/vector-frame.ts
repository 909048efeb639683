import type { Size } from '#common';
import { answerPage } from '../remote/in-sandbox.ts';
import { type Extent, type RasterFile, rasterize } from './raster.ts';

/** Draws vector graphics in a sandbox, where they can neither run scripts nor load anything. */
const calls = {
  measure: async ({ file }: { file: RasterFile }): Promise<Size> => (await read(file)).size,

  async draw({ file, extent }: { file: RasterFile; extent: Extent }): Promise<ImageBitmap> {
    const { image, size } = await read(file);
    return rasterize(image, size, extent);
  },
};

export type VectorCalls = typeof calls;

interface Graphic {
  readonly image: HTMLImageElement;
  readonly size: Size;
}

/** Maximum number of parsed graphics in the cache. */
const maxPictures = 20;
const graphics = new Map<string, Promise<Graphic>>();

function read(file: RasterFile): Promise<Graphic> {
  const graphic = graphics.get(file.id) ?? load(file.content);
  graphics.delete(file.id);
  graphics.set(file.id, graphic);
  for (const id of [...graphics.keys()].slice(0, -maxPictures)) graphics.delete(id);
  return graphic;
}

async function load(file: Blob): Promise<Graphic> {
  const page = new DOMParser().parseFromString(await file.text(), 'image/svg+xml');
  const root = page.documentElement;
  if (root.localName !== 'svg' || page.querySelector('parsererror')) throw new Error('damaged');
  // `foreignObject` would make the canvas unreadable, and with it the whole board.
  for (const element of page.querySelectorAll('foreignObject, script')) element.remove();
  const size = sizeOf(root);
  // Ignore the size that the file states: it is drawn at the size at which it is shown.
  const shrunk = 1000 / Math.max(size.width, size.height);
  if (!root.hasAttribute('viewBox')) root.setAttribute('viewBox', `0 0 ${size.width} ${size.height}`);
  root.setAttribute('width', `${size.width * shrunk}`);
  root.setAttribute('height', `${size.height * shrunk}`);
  const image = new Image();
  const address = URL.createObjectURL(
    new Blob([new XMLSerializer().serializeToString(page)], { type: 'image/svg+xml' }),
  );
  image.src = address;
  await image.decode().catch(() => {
    throw new Error('damaged');
  });
  URL.revokeObjectURL(address);
  return { image, size };
}

/** Pixels per unit of length. */
const units: Readonly<Record<string, number>> = {
  '': 1,
  px: 1,
  pt: 4 / 3,
  pc: 16,
  in: 96,
  cm: 96 / 2.54,
  mm: 96 / 25.4,
  q: 96 / 101.6,
  em: 16,
  rem: 16,
  ex: 8,
};

/** The size, found as in browsers: a missing side follows from the other one and the proportions of the view box. */
function sizeOf(root: Element): Size {
  const [, , viewWidth = 0, viewHeight = 0] = (root.getAttribute('viewBox') ?? '')
    .trim()
    .split(/[\s,]+/)
    .map(Number);
  const ratio = viewWidth > 0 && viewHeight > 0 ? viewWidth / viewHeight : undefined;
  const width = lengthOf(root.getAttribute('width'));
  const height = lengthOf(root.getAttribute('height'));
  if (width && height) return { width, height };
  if (width) return { width, height: width / (ratio ?? 2) };
  if (height) return { width: height * (ratio ?? 2), height };
  return ratio ? { width: viewWidth, height: viewHeight } : { width: 300, height: 150 };
}

function lengthOf(text: string | null): number | undefined {
  const [, number, unit = ''] = /^\s*([\d.]+(?:e[-+]?\d+)?)\s*([a-z]*)\s*$/i.exec(text ?? '') ?? [];
  const length = Number(number) * (units[unit.toLowerCase()] ?? Number.NaN);
  return length > 0 && length < 1e9 ? length : undefined;
}

void answerPage(calls);
