import { Emitter } from '#common';
import type { BoardRecord, FileHash, FileRecord } from '../records/index.ts';
import type { FileCache } from './file-cache.ts';
import { md5Of } from './md5.ts';

interface FileEvents {
  /** The bytes of a file that the board had named before. */
  arrived: [id: FileHash];
  /** The board names a file whose bytes are nowhere on this computer. */
  missing: [file: FileRecord];
}

interface Stored {
  readonly blob: Blob;
  /** Absent until somebody asks for it, and where the file is no picture. */
  picture?: CanvasImageSource;
  loading?: Promise<void>;
  /** Told once the picture is there. */
  readonly waiting: Set<() => void>;
}

/**
 * The bytes of a board's files. They are named by their hash, so one that several objects show is there once. Copies lie in
 * the page's cache, where a board that comes without its files finds them again.
 */
export class BoardFiles extends Emitter<FileEvents> {
  readonly #files = new Map<FileHash, Stored>();
  /** What the board names and hasn't got. */
  readonly #missing = new Map<FileHash, FileRecord>();
  readonly #failed: (error: unknown) => void;
  readonly #cache: FileCache | undefined;

  /** `failed` is told of files that can't be shown. */
  constructor(failed: (error: unknown) => void, cache?: FileCache) {
    super();
    this.#failed = failed;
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
    this.#files.set(id, { blob: content, waiting: new Set() });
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
    const uncached = (await this.#cache?.missing(wanted)) ?? new Set(wanted.map(({ id }) => id));
    for (const record of wanted) {
      const found = uncached.has(record.id) ? undefined : await this.#cache?.find(record);
      if (found) this.put(record.id, found);
      else if (this.#missing.has(record.id)) this.emit('missing', record);
    }
  }

  get(id: FileHash): Blob | undefined {
    return this.#files.get(id)?.blob;
  }

  /** The picture of a file, or nothing as long as it isn't loaded. `loaded` is told once it is. */
  picture(id: FileHash, loaded: () => void): CanvasImageSource | undefined {
    const file = this.#files.get(id);
    if (!file || file.picture) return file?.picture;
    file.waiting.add(loaded);
    file.loading ??= this.#load(file);
    return undefined;
  }

  /** Resolves once the pictures of these files are there, as far as they can be. */
  async load(ids: Iterable<FileHash>): Promise<void> {
    await Promise.all(
      Array.from(ids, (id) => {
        this.picture(id, () => {});
        return this.#files.get(id)?.loading;
      }),
    );
  }

  async #load(file: Stored): Promise<void> {
    try {
      file.picture = await pictureOf(file.blob);
      for (const loaded of file.waiting) loaded();
    } catch (error) {
      this.#failed(error);
    } finally {
      file.waiting.clear();
    }
  }
}

/** Drawn as a picture only: whatever a vector graphic would run or load stays out. */
async function pictureOf(blob: Blob): Promise<CanvasImageSource> {
  if (blob.type.startsWith('video/')) {
    const { firstPictureOf } = await import('../media/element.ts');
    return firstPictureOf(blob);
  }
  if (blob.type !== 'image/svg+xml') return createImageBitmap(blob);
  const image = new Image();
  const address = URL.createObjectURL(blob);
  try {
    image.src = address;
    await image.decode();
    return image;
  } finally {
    URL.revokeObjectURL(address);
  }
}
