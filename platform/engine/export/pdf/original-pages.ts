import {
  PDFArray,
  type PDFContext,
  PDFDict,
  PDFDocument,
  PDFName,
  PDFObjectCopier,
  type PDFPage,
  PDFPageEmbedder,
  type PDFRef,
} from 'pdf-lib';
import type { Size } from '#common';
import type { BoardFiles } from '../../file/board-files.ts';
import type { DocumentRecord, FileHash, Transform } from '../../records/index.ts';
import type { Item } from '../../render/item.ts';

/** Maximum size of a document whose pages are copied (bytes). Pages of larger ones are exported as pictures. */
const maxBytes = 100 * 2 ** 20;
/** Maximum difference between the aspect ratios of a page and the object that shows it. */
const maxDistortion = 0.02;
/** The entries of a page that its picture needs. The others lead to more pages, to forms and to scripts. */
const neededEntries = ['Type', 'Parent', 'Contents', 'Resources', 'MediaBox', 'CropBox', 'Rotate'];

/** A page of a document that is part of the export, as a resource that can be drawn. */
export class OriginalPage {
  readonly name: string;

  constructor(name: string) {
    this.name = name;
  }
}

/** Copies the pages of documents on the board, so that they stay small, sharp and searchable. */
export class OriginalPages {
  readonly #pages = new Map<string, OriginalPage>();

  /** `add` adds a drawable resource to the export, and returns its name. */
  static async copy(
    items: readonly Item[],
    files: BoardFiles,
    context: PDFContext,
    add: (page: PDFRef) => string,
  ): Promise<OriginalPages> {
    const pages = new OriginalPages();
    const records = items.filter(isWhole).map(({ record }) => record as DocumentRecord);
    for (const file of new Set(records.map((record) => record.file))) {
      const content = files.get(file);
      const shown = records.filter((record) => record.file === file);
      if (content && content.size <= maxBytes) await pages.#copyFrom(content, file, shown, context, add);
    }
    return pages;
  }

  /** The copied page that an object shows; undefined if the object must be exported as a picture. */
  of(item: Item): OriginalPage | undefined {
    const { file, page } = item.record as DocumentRecord;
    return isWhole(item) ? this.#pages.get(`${file}/${page}`) : undefined;
  }

  async #copyFrom(
    content: Blob,
    file: FileHash,
    shown: readonly DocumentRecord[],
    context: PDFContext,
    add: (page: PDFRef) => string,
  ): Promise<void> {
    const document = await PDFDocument.load(await content.arrayBuffer(), { updateMetadata: false }).catch(() => {});
    // The layers of a document would all be visible, also those that its author has hidden.
    if (!document || document.catalog.has(PDFName.of('OCProperties'))) return;
    const sources = document.getPages();
    // A single copier, so that pages share their fonts.
    const copier = PDFObjectCopier.for(document.context, context);
    for (const record of shown) {
      const key = `${file}/${record.page}`;
      const source = sources[record.page];
      if (!source || this.#pages.has(key) || !isLike(source, record) || hasNotes(source)) continue;
      try {
        this.#pages.set(key, new OriginalPage(add(await copyPage(source, copier, context))));
      } catch (error) {
        console.warn('A page is exported as a picture:', error);
      }
    }
  }
}

/** Erased parts would still be in a copy of the page, for everybody to find. */
function isWhole({ record }: Item): boolean {
  const { kind, wipes, alpha = 1 } = record;
  return kind === 'document' && alpha === 1 && Object.keys(wipes ?? {}).length === 0;
}

async function copyPage(page: PDFPage, copier: PDFObjectCopier, context: PDFContext): Promise<PDFRef> {
  for (const name of page.node.keys()) if (!neededEntries.includes(name.decodeText())) page.node.delete(name);
  const { x: left, y: bottom, width, height } = boxOf(page);
  const box = { left, bottom, right: left + width, top: bottom + height };
  const embedder = await PDFPageEmbedder.for(copier.copy(page.node), box, [...toSquare(page)]);
  return embedder.embedIntoContext(context);
}

/** The visible part of a page. */
function boxOf(page: PDFPage) {
  const [media, crop] = [page.getMediaBox(), page.getCropBox()];
  const [x, y] = [Math.max(media.x, crop.x), Math.max(media.y, crop.y)];
  const width = Math.min(media.x + media.width, crop.x + crop.width) - x;
  const height = Math.min(media.y + media.height, crop.y + crop.height) - y;
  return width > 0 && height > 0 ? { x, y, width, height } : media;
}

/** How often a page is turned by 90 degrees, clockwise. */
function turnsOf(page: PDFPage): number {
  return (((page.getRotation().angle / 90) % 4) + 4) % 4;
}

/** Leads from the units of a page to a square of one unit, in which the page stands upright. */
function toSquare(page: PDFPage): Transform {
  const { x, y, width, height } = boxOf(page);
  const [right, top] = [x + width, y + height];
  switch (turnsOf(page)) {
    case 1:
      return [0, -1 / width, 1 / height, 0, -y / height, right / width];
    case 2:
      return [-1 / width, 0, 0, -1 / height, right / width, top / height];
    case 3:
      return [0, 1 / width, -1 / height, 0, top / height, -x / width];
    default:
      return [1 / width, 0, 0, 1 / height, -x / width, -y / height];
  }
}

/** Whether a page has the shape of its object. Otherwise the two programs disagree about which page this is. */
function isLike(page: PDFPage, shown: Size): boolean {
  const { width, height } = boxOf(page);
  const ratio = turnsOf(page) % 2 === 1 ? height / width : width / height;
  return Math.abs((ratio * shown.height) / shown.width - 1) < maxDistortion;
}

/** Whether something visible lies on a page that isn't part of it, such as a filled form or a comment. */
function hasNotes(page: PDFPage): boolean {
  const notes = page.node.lookupMaybe(PDFName.of('Annots'), PDFArray);
  return Array.from({ length: notes?.size() ?? 0 }, (_, at) => notes!.lookup(at)).some(
    (note) => note instanceof PDFDict && note.get(PDFName.of('Subtype')) !== PDFName.of('Link'),
  );
}
