import { Emitter } from '#common';
import type { BoardRecord, FileHash, FileRecord } from '../records/index.ts';
import type { FileCache } from './file-cache.ts';
import { isPlaylist } from './is-playlist.ts';
import { md5Of } from './md5-of.ts';

interface FileEvents {
  /** The bytes of a file have arrived after its record. */
  arrived: [id: FileHash];
  /** The board needs a file whose bytes aren't on this computer. */
  missing: [file: FileRecord];
  /** A file was stored. Others who share the board may need it. */
  added: [id: FileHash];
}

/**
 * The bytes of a board's files. They are named by their hash, so a file that several objects show is stored once. The
 * page's cache keeps copies, for boards that arrive without their files.
 */
export class BoardFiles extends Emitter<FileEvents> {
  readonly #files = new Map<FileHash, Blob>();
  /** Files that the board needs and doesn't have. */
  readonly #missing = new Map<FileHash, FileRecord>();
  readonly #cache: FileCache | undefined;

  constructor(cache?: FileCache) {
    super();
    this.#cache = cache;
  }

  /** Stores a file, and returns its record for the board. This doesn't delay drawing. */
  async add(content: Blob | Uint8Array<ArrayBuffer>, name: string, type: string): Promise<FileRecord> {
    const blob = content instanceof Blob ? content.slice(0, content.size, type) : new Blob([content], { type });
    const record: FileRecord = { kind: 'file', id: await md5Of(blob), name, type, byteLength: blob.size };
    this.put(record.id, blob);
    void this.#cache?.keep(record, blob);
    return record;
  }

  /** Stores a file whose hash was checked. */
  put(id: FileHash, content: Blob): void {
    if (this.#files.has(id)) return;
    this.#files.set(id, content);
    this.emit('added', id);
    if (this.#missing.delete(id)) this.emit('arrived', id);
  }

  /**
   * Stores the bytes of a missing file that another user has sent. Returns false if the file isn't missing, if the bytes
   * don't match its hash, or if they are a playlist.
   */
  async receive(id: FileHash, content: Blob): Promise<boolean> {
    const record = this.#missing.get(id);
    const blob = record && (await checkedFile(record, content));
    if (!blob) return false;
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

  /** Files that only another user can provide. */
  get missing(): ReadonlyMap<FileHash, FileRecord> {
    return this.#missing;
  }

  /** Looks in the cache for the files of these records that the board doesn't have yet. */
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

/** Returns bytes from elsewhere as a file of this type; undefined if they don't match its hash, or are a playlist. */
export async function checkedFile({ id, type }: FileRecord, content: Blob): Promise<Blob | undefined> {
  const isRight = !(await isPlaylist(content)) && (await md5Of(content)) === id;
  return isRight ? content.slice(0, content.size, type) : undefined;
}
