import type { Size } from '#common';
import { ImportError } from '../import/importer.ts';
import type { RasterFile } from '../pictures/raster.ts';
import type { PictureSource } from '../pictures/source.ts';
import { Remote, RemoteError } from '../remote/remote.ts';
import { inSandbox } from '../remote/sandbox.ts';
import { readDataFile } from './data-files.ts';
import type { PdfCalls } from './pdf-frame.ts';

/** Maximum size of a document that can be imported (bytes). */
const maxBytes = 300 * 2 ** 20;

const sandbox = new Remote<PdfCalls>(
  async () => {
    const { default: address } = await import('./pdf-frame.ts?worker&url');
    return inSandbox(address);
  },
  { data: readDataFile },
);

/** Draws pages of PDF documents as pictures. */
export const pages: PictureSource = {
  parallel: 1,
  isVector: true,
  isOpaque: true,

  measure: async (file, page) => (await sizesOf(file, [page]))[0]!,
  draw: (file, page, _size, extent) => sandbox.call('draw', { file, page, extent }),
  links: (file, page) => sandbox.call('links', { file, page }),
};

/** Rejects with an `ImportError` when the document can't be read. */
export async function countPages(file: RasterFile): Promise<number> {
  if (file.content.size > maxBytes) throw new ImportError('tooLarge');
  return sandbox.call('count', { file }).catch(fail);
}

/** The sizes of pages, in points. */
export function sizesOf(file: RasterFile, numbers: readonly number[]): Promise<readonly Size[]> {
  return sandbox.call('measure', { file, pages: numbers }).catch(fail);
}

function fail(cause: unknown): never {
  if (cause instanceof RemoteError) throw new ImportError('tooLarge', { cause });
  throw new ImportError((cause as Error).message === 'locked' ? 'locked' : 'damaged', { cause });
}
