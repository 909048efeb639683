import { Emitter } from '#common';
import type { BoardRecord, FileHash, FileRecord } from '../records/index.ts';
import type { FileCache } from './file-cache.ts';
import { md5Of } from './md5-of.ts';

interface FileEvents {
  /** The bytes of a file that the board had named before. */
  arrived: [id: FileHash];
  /** The board names a file whose bytes are nowhere on this computer. */
  missing: [file: FileRecord];
  /** Whoever shares the board may want it. */
  added: [id: FileHash];
}

/**
 * The bytes of a board's files. They are named by their hash, so one that several objects show is there once. Copies lie in
 * the page's cache, where a board that comes without its files finds them again.
 */
export class BoardFiles extends Emitter<FileEvents> {
  readonly #files = new Map<FileHash, Blob>();
  /** What the board names and hasn't got. */
  readonly #missing = new Map<FileHash, FileRecord>();
  readonly #cache: FileCache | undefined;

  constructor(cache?: FileCache) {
    super();
    this.#cache = cache;
  }

  /** Keeps a file, and answers the record that the board needs of it. A hand that draws meanwhile doesn't wait. */
  async add(content: Blob | Uint8Array<ArrayBuffer>, name: string, type: string): Promise<FileRecord> {
    const blob = content instanceof Blob ? content.slice(0, content.size, type) : new Blob([content], { type });
    const record: FileRecord = { kind: 'file', id: await md5Of(blob), name, type, byteLength: blob.size };
    this.put(record.id, blob);
    void this.#cache?.keep(record, blob);
    return record;
  }

  /** Takes over a file whose hash was found right. */
  put(id: FileHash, content: Blob): void {
    if (this.#files.has(id)) return;
    this.#files.set(id, content);
    this.emit('added', id);
    if (this.#missing.delete(id)) this.emit('arrived', id);
  }

  /** Takes in what somebody else sends of a missing file. Answers whether its bytes are those that the board names. */
  async receive(id: FileHash, content: Blob): Promise<boolean> {
    const record = this.#missing.get(id);
    if (!record || (await md5Of(content)) !== id) return false;
    const blob = content.slice(0, content.size, record.type);
    this.put(id, blob);
    void this.#cache?.keep(record, blob);
    return true;
  }

  get(id: FileHash): Blob | undefined {
    return this.#files.get(id);
  }

  get ids(): readonly FileHash[] {
    return [...this.#files.keys()];
  }

  /** Those that only somebody else can have. */
  get missing(): readonly FileRecord[] {
    return [...this.#missing.values()];
  }

  /** Looks in the cache for the files that these records name, as far as the board hasn't got them. */
  async find(records: readonly BoardRecord[]): Promise<void> {
    const wanted = records.filter(
      (record): record is FileRecord =>
        record.kind === 'file' && !this.#files.has(record.id) && !this.#missing.has(record.id),
    );
    if (wanted.length === 0) return;
    for (const record of wanted) this.#missing.set(record.id, record);
    const uncached = await this.#cache?.missing(wanted);
    for (const record of wanted) {
      const found = uncached?.has(record.id) === false ? await this.#cache?.find(record) : undefined;
      if (found) this.put(record.id, found);
      else if (this.#missing.has(record.id)) this.emit('missing', record);
    }
  }
}
