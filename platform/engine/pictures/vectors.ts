import { ImportError } from '../import/importer.ts';
import { Remote, RemoteError } from '../remote/remote.ts';
import { inSandbox } from '../remote/sandbox.ts';
import type { PictureSource } from './source.ts';
import type { VectorCalls } from './vector-frame.ts';

/** Maximum file size (bytes). Larger graphics take too long to draw. */
const maxBytes = 30 * 2 ** 20;

const sandbox = new Remote<VectorCalls>(async () => {
  const { default: address } = await import('./vector-frame.ts?worker&url');
  return inSandbox(address);
});

export const vectors: PictureSource = {
  parallel: 1,
  isVector: true,
  isOpaque: false,

  async measure(file) {
    if (file.content.size > maxBytes) throw new ImportError('tooLarge');
    try {
      return await sandbox.call('measure', { file });
    } catch (cause) {
      throw new ImportError(cause instanceof RemoteError ? 'tooLarge' : 'damaged', { cause });
    }
  },

  draw: (file, _page, _size, extent) => sandbox.call('draw', { file, extent }),
};
