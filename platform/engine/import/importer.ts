import type { BoardFiles } from '../file/board-files.ts';
import type { FileRecord, SizedRecord } from '../records/index.ts';

/** Maximum size of a file (bytes): a board is saved as one file, which must fit in memory. */
export const maxFileSize = 500 * 2 ** 20;

/** A file that a user adds to the board. Only its type was checked so far. */
interface ImportedFile {
  readonly name: string;
  /** The MIME type, found from the first bytes if possible: names and senders may be wrong. */
  readonly type: string;
  readonly bytes: Uint8Array<ArrayBuffer>;
}

/** An object made from a file. The import decides on its position and size. */
export type ImportedObject = Pick<SizedRecord, 'kind' | 'width' | 'height'> & Readonly<Record<string, unknown>>;

export interface ImportedObjects {
  /** Records of the files that the objects refer to. Their bytes are stored already. */
  readonly files: readonly FileRecord[];
  readonly objects: readonly ImportedObject[];
}

/** Makes objects from files. A page registers one for each type of file that its boards accept. */
export interface Importer {
  accepts(type: string): boolean;
  /** Rejects with an `ImportError` when the file is damaged, too large or can't be shown; nothing has changed then. */
  import(file: ImportedFile, files: BoardFiles, options: ImporterOptions): Promise<ImportedObjects>;
}

export interface ImporterOptions {
  /** Pages of a document, counted from 0. All are imported by default. */
  readonly pageNumbers?: readonly number[];
  /** Whether a sound or a video starts again at its end. */
  readonly isLooping?: boolean;
}

/** Why a file can't be imported, as a key for which the page has a message. */
export class ImportError extends Error {
  override readonly name = 'ImportError';
  readonly reason: 'unknown' | 'damaged' | 'tooLarge' | 'unplayable' | 'locked' | 'cancelled';

  constructor(reason: ImportError['reason'], options?: ErrorOptions) {
    super(`The file can’t be put on the board: ${reason}`, options);
    this.reason = reason;
  }
}
