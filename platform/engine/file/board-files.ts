import type { FileHash, FileRecord } from '../records/index.ts';
import { md5 } from './md5.ts';

/** The bytes of a board's files. They are named by their hash, so one that several objects show is there once. */
export class BoardFiles {
  readonly #files = new Map<FileHash, Blob>();

  /** Keeps some bytes, and answers the record that the board needs of them. */
  async add(bytes: Uint8Array<ArrayBuffer>, name: string, type: string): Promise<FileRecord> {
    const id = md5(bytes);
    this.put(id, new Blob([bytes], { type }));
    return { kind: 'file', id, name, type, byteLength: bytes.length };
  }

  /** Takes over a file whose hash was found right. */
  put(id: FileHash, content: Blob): void {
    if (!this.#files.has(id)) this.#files.set(id, content);
  }

  get(id: FileHash): Blob | undefined {
    return this.#files.get(id);
  }
}
