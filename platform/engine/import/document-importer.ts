import { md5Of } from '../file/md5-of.ts';
import { ImportError, type Importer } from './importer.ts';

/** Maximum number of pages. No board holds more slides. */
const maxPages = 1000;

/** Imports PDF documents, page by page. */
export const documentImporter: Importer = {
  accepts: (type) => type === 'application/pdf',

  async import({ name, type, bytes }, files, { pageNumbers }) {
    const { countPages, sizesOf } = await import('../pdf-pages/pages.ts');
    const content = new Blob([bytes], { type });
    const document = { id: await md5Of(content), content };
    const count = await countPages(document);
    const numbers =
      pageNumbers?.filter((page) => page >= 0 && page < count) ?? Array.from({ length: count }, (_, at) => at);
    if (numbers.length > maxPages) throw new ImportError('tooLarge');
    const sizes = await sizesOf(document, numbers);
    const file = await files.add(content, name, type);
    return {
      files: [file],
      objects: sizes.map((size, at) => ({ kind: 'document', file: file.id, page: numbers[at], ...size })),
    };
  },
};
