import type { FileHash, FileRecord } from '../records/index.ts';
import { md5 } from './md5.ts';

interface Stored {
  readonly blob: Blob;
  /** Absent until somebody asks for it, and where the file is no picture. */
  picture?: CanvasImageSource;
  loading?: Promise<void>;
  /** Told once the picture is there. */
  readonly waiting: Set<() => void>;
}

/** The bytes of a board's files. They are named by their hash, so one that several objects show is there once. */
export class BoardFiles {
  readonly #files = new Map<FileHash, Stored>();
  readonly #failed: (error: unknown) => void;

  /** `failed` is told of files that can't be shown. */
  constructor(failed: (error: unknown) => void) {
    this.#failed = failed;
  }

  /** Keeps some bytes, and answers the record that the board needs of them. */
  async add(bytes: Uint8Array<ArrayBuffer>, name: string, type: string): Promise<FileRecord> {
    const id = md5(bytes);
    this.put(id, new Blob([bytes], { type }));
    return { kind: 'file', id, name, type, byteLength: bytes.length };
  }

  /** Takes over a file whose hash was found right. */
  put(id: FileHash, content: Blob): void {
    if (!this.#files.has(id)) this.#files.set(id, { blob: content, waiting: new Set() });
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
