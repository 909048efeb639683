import type { StorageAccess } from '#common';
import type { CloudStorage } from '../api/cloud-storage.ts';
import type { FileSystem } from '../api/file-system.ts';
import { CloudStorageResult } from '../vocabulary.ts';
import { type CloudFolder, NotSignedInError } from './cloud-folder.ts';

/** Requests new access keys. Returns undefined if no user is signed in, and rejects if that can't be determined. */
export type RequestAccess = () => Promise<StorageAccess | undefined>;

interface StorageFolderOptions {
  readonly storage: CloudStorage;
  readonly files: FileSystem;
  readonly requestAccess: RequestAccess;
}

type OnPercent = (percent: number) => void;

/** Minimum remaining lifetime of the access keys when a transfer starts. */
const minRest = 5 * 60_000;

export class StorageFolder implements CloudFolder {
  readonly owner: string;
  readonly #storage: CloudStorage;
  readonly #files: FileSystem;
  readonly #requestAccess: RequestAccess;
  /** When the store's current access keys expire. */
  #expiresAt = 0;

  /** Opens the folder of the signed-in user; undefined if no user is signed in. */
  static async open(options: StorageFolderOptions): Promise<StorageFolder | undefined> {
    const access = await options.requestAccess();
    return access && new StorageFolder(access.prefix, options);
  }

  private constructor(owner: string, { storage, files, requestAccess }: StorageFolderOptions) {
    this.owner = owner;
    this.#storage = storage;
    this.#files = files;
    this.#requestAccess = requestAccess;
  }

  async list(): Promise<readonly string[]> {
    const access = await this.#requestAccess();
    if (access?.prefix !== this.owner) throw new NotSignedInError();
    const { region, bucketName, prefix, accessKey, secretKey, sessionToken, expiresAt } = access;
    this.#storage.settings = { region, bucketName, prefix, url: '', accessKey, secretKey, sessionToken };
    const keys = await new Promise<readonly string[]>((resolve, reject) => {
      this.#storage.getObjects((listed, result) => {
        if (listed && result === CloudStorageResult.Success) resolve(listed);
        else reject(failure(result));
      });
    });
    this.#expiresAt = expiresAt;
    return keys.filter((key) => key.startsWith(prefix)).map((key) => key.slice(prefix.length));
  }

  async upload(name: string, content: Blob, progress?: OnPercent): Promise<void> {
    await this.#withFile(async (path) => {
      this.#files.link(path, content);
      await this.#transfer('upload', name, path, progress);
    });
  }

  download(name: string, progress?: OnPercent): Promise<Blob> {
    return this.#withFile(async (path) => {
      await this.#transfer('download', name, path, progress);
      return this.#files.open(path, '');
    });
  }

  /** Provides a temporary file for a transfer: the store reads and writes files of the engine's own file system. */
  async #withFile<Result>(use: (path: string) => Promise<Result>): Promise<Result> {
    const path = `/cloud/${crypto.randomUUID()}`;
    try {
      return await use(path);
    } finally {
      this.#files.unlink(path);
    }
  }

  async #transfer(way: 'upload' | 'download', name: string, filePath: string, progress: OnPercent = () => {}) {
    // Only a listing gives the store new keys.
    if (this.#expiresAt - Date.now() < minRest) await this.list();
    await new Promise<void>((resolve, reject) => {
      this.#storage[way]({ filePath, objectName: this.owner + name }, progress, (result) => {
        if (result === CloudStorageResult.Success) resolve();
        else reject(failure(result));
      });
    });
  }
}

function failure(result: CloudStorageResult): Error {
  return new Error(`The cloud’s store didn’t do it (${result})`);
}
