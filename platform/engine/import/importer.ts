import type { BoardFiles } from '../file/board-files.ts';
import type { FileRecord, SizedRecord } from '../records/index.ts';

/** Larger files stay away (bytes): a board is kept as one file, which may not grow larger than memory. */
export const largestFile = 500 * 2 ** 20;

/** A file that somebody puts on the board. Nothing of it has been looked at yet but its type. */
export interface ImportedFile {
  readonly name: string;
  /** Its MIME type, found from its first bytes where they tell it: names and senders may say anything. */
  readonly type: string;
  readonly bytes: Uint8Array<ArrayBuffer>;
}

/** An object as its file makes it. Where it comes to lie, and how large, is for the import to say. */
export type ImportedObject = Pick<SizedRecord, 'kind' | 'width' | 'height'> & Readonly<Record<string, unknown>>;

export interface ImportedObjects {
  /** The records of the files that the objects name; their bytes are among the board's files by then. */
  readonly files: readonly FileRecord[];
  readonly objects: readonly ImportedObject[];
}

/** Makes objects of files. A page registers one for each sort of file that its boards take. */
export interface Importer {
  accepts(type: string): boolean;
  /** Rejects with an `ImportError` when the file is broken, too large or can't be shown; nothing has changed then. */
  import(file: ImportedFile, files: BoardFiles, options: ImporterOptions): Promise<ImportedObjects>;
}

export interface ImporterOptions {
  /** Of a document, from 0. Without them all pages come. */
  readonly pageNumbers?: readonly number[];
  /** Of a sound or a film: it begins anew at its end. */
  readonly isLooping?: boolean;
}

/** Why a file can't come on the board, in a word that the page has a sentence for. */
export class ImportError extends Error {
  override readonly name = 'ImportError';
  readonly reason: 'unknown' | 'damaged' | 'tooLarge' | 'unplayable' | 'locked' | 'cancelled';

  constructor(reason: ImportError['reason'], options?: ErrorOptions) {
    super(`The file can’t be put on the board: ${reason}`, options);
    this.reason = reason;
  }
}
