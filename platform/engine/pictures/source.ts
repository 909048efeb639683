import type { Size } from '#common';
import type { Box } from '../boxes.ts';
import type { Extent, RasterFile } from './raster.ts';

export interface PageLink {
  readonly address: string;
  /** Position on the page, as fractions of its size. */
  readonly box: Box;
}

/** Properties that all pictures of one source share. */
export interface PictureTraits {
  /** Maximum number of pictures drawn in parallel. */
  readonly parallel: number;
  /** True if the picture stays sharp at any scale. */
  readonly isVector: boolean;
  /** True if the picture has no transparent parts. */
  readonly isOpaque: boolean;
}

/**
 * Draws the pictures of one type of file, outside the page's main thread. `part` tells which one: the page of a document,
 * from 0, or the time in a video, in milliseconds.
 */
export interface PictureSource extends PictureTraits {
  /**
   * The size in pixels, or for a page in points. Rejects with an `ImportError` if the file is damaged, too large or
   * locked.
   */
  measure(file: RasterFile, part: number): Promise<Size>;
  draw(file: RasterFile, part: number, size: Size, extent: Extent): Promise<ImageBitmap>;
  /** The links on a page. */
  links?(file: RasterFile, page: number): Promise<readonly PageLink[]>;
}

const load = {
  photos: async () => (await import('./photos.ts')).photos,
  vectors: async () => (await import('./vectors.ts')).vectors,
  pages: async () => (await import('../pdf-pages/pages.ts')).pages,
  films: async () => (await import('./films.ts')).films,
};
type SourceName = keyof typeof load;

const names: Readonly<Record<string, SourceName | undefined>> = {
  'application/pdf': 'pages',
  'image/svg+xml': 'vectors',
  // The browsers on classroom computers can't decode HEIC.
  'image/heic': undefined,
};

const sources = new Map<SourceName, Promise<PictureSource>>();

export function hasPictures(type: string): boolean {
  return nameFor(type) !== undefined;
}

/** The source for a type of file, or undefined if there is none. Each source is loaded when it is first needed. */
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
