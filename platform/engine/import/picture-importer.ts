import { ImportError, type Importer } from './importer.ts';

/** Photos and drawings. */
export const pictureImporter: Importer = {
  accepts: (type) => type.startsWith('image/') && type !== 'image/heic',

  async import({ name, type, bytes }, files) {
    const image = new Image();
    const address = URL.createObjectURL(new Blob([bytes], { type }));
    try {
      image.src = address;
      await image.decode();
    } catch (cause) {
      throw new ImportError('damaged', { cause });
    } finally {
      URL.revokeObjectURL(address);
    }
    const file = await files.add(bytes, name, type);
    const { naturalWidth: width, naturalHeight: height } = image;
    return { files: [file], objects: [{ kind: 'picture', file: file.id, width, height }] };
  },
};
