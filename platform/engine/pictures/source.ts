import type { Size } from '#common';
import type { Box } from '../boxes.ts';
import type { Extent, RasterFile } from './raster.ts';

export interface PageLink {
  readonly address: string;
  /** Where it stands, in shares of the page. */
  readonly box: Box;
}

/** Draws the pictures of one sort of file, away from the page's own thread. */
export interface PictureSource {
  /** How many it draws at once. */
  readonly parallel: number;
  /** There is no size from which on more pixels show no more. */
  readonly isVector: boolean;
  /** Nothing below it shows through. */
  readonly isOpaque: boolean;
  /**
   * In pixels or, of a page, in points. Rejects with an `ImportError` when the file is broken, too large or locked. Pages
   * count from 0.
   */
  measure(file: RasterFile, page: number): Promise<Size>;
  draw(file: RasterFile, page: number, size: Size, extent: Extent): Promise<ImageBitmap>;
  /** The addresses that a page names. */
  links?(file: RasterFile, page: number): Promise<readonly PageLink[]>;
}

const load = {
  photos: async () => (await import('./photos.ts')).photos,
  vectors: async () => (await import('./vectors.ts')).vectors,
  pages: async () => (await import('../documents/pages.ts')).pages,
  films: async () => (await import('./films.ts')).films,
};
type SourceName = keyof typeof load;

const names: Readonly<Record<string, SourceName | undefined>> = {
  'application/pdf': 'pages',
  'image/svg+xml': 'vectors',
  // No browser on a classroom's computers unpacks it.
  'image/heic': undefined,
};

const sources = new Map<SourceName, Promise<PictureSource>>();

export function hasPictures(type: string): boolean {
  return nameFor(type) !== undefined;
}

/** Who draws files of a type; nothing where nobody does. Each is loaded when the first such file is. */
export function sourceFor(type: string): Promise<PictureSource> | undefined {
  const name = nameFor(type);
  if (!name) return;
  const source = sources.get(name) ?? load[name]();
  sources.set(name, source);
  source.catch(() => sources.delete(name));
  return source;
}

function nameFor(type: string): SourceName | undefined {
  if (type in names) return names[type];
  return type.startsWith('image/') ? 'photos' : type.startsWith('video/') ? 'films' : undefined;
}
