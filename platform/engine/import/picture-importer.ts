import { md5 } from '../file/md5.ts';
import { hasPictures, sourceFor } from '../pictures/source.ts';
import { ImportError, type Importer } from './importer.ts';

/** Larger files wouldn't reach others in a lesson (bytes). */
const mostBytes = 100 * 2 ** 20;

/** Photos and vector graphics. */
export const pictureImporter: Importer = {
  accepts: (type) => type.startsWith('image/') && hasPictures(type),

  async import({ name, type, bytes }, files) {
    if (bytes.length > mostBytes) throw new ImportError('tooLarge');
    const source = await sourceFor(type)!;
    const size = await source.measure({ id: md5(bytes), content: new Blob([bytes], { type }) }, 0);
    const file = await files.add(bytes, name, type);
    return { files: [file], objects: [{ kind: 'picture', file: file.id, ...size }] };
  },
};
