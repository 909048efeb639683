import type { StorageAccess } from '#common';
import type { CloudStorage } from '../door/cloud-storage.ts';
import type { FileSystem } from '../door/file-system.ts';
import { CloudStorageResult } from '../vocabulary.ts';

/** A teacher's own folder in the cloud's store. Whatever fails rejects; a transfer that ends early has changed nothing. */
export interface CloudFolder {
  /** The names of all files, however many there are. */
  list(): Promise<readonly string[]>;
  /** Takes the place of a file of that name. `progress` is told whole numbers from 0 to 100. */
  upload(name: string, bytes: Uint8Array<ArrayBuffer>, progress?: (percent: number) => void): Promise<void>;
  download(name: string, progress?: (percent: number) => void): Promise<Uint8Array<ArrayBuffer>>;
}

/** Asks for new keys. Rejects where nobody is signed in. */
export type RequestAccess = () => Promise<StorageAccess>;

/** Keys that end sooner are renewed before a transfer (milliseconds). */
const shortestRest = 5 * 60_000;

/** The store couldn't be reached, or didn't do what it was asked. */
export class CloudStorageError extends Error {
  override readonly name = 'CloudStorageError';

  constructor(result: CloudStorageResult) {
    super(`The cloud’s store didn’t do it (${result})`);
  }
}

export class StorageFolder implements CloudFolder {
  readonly #storage: CloudStorage;
  readonly #files: FileSystem;
  readonly #requestAccess: RequestAccess;
  #access: StorageAccess | undefined;

  constructor(storage: CloudStorage, files: FileSystem, requestAccess: RequestAccess) {
    this.#storage = storage;
    this.#files = files;
    this.#requestAccess = requestAccess;
  }

  async list(): Promise<readonly string[]> {
    const { access, keys } = await this.#list();
    return keys.filter((key) => key.startsWith(access.prefix)).map((key) => key.slice(access.prefix.length));
  }

  upload(name: string, bytes: Uint8Array<ArrayBuffer>, progress?: (percent: number) => void): Promise<void> {
    return this.#transfer('upload', name, progress, {
      before: (path) => this.#files.writeFile(path, bytes),
      after: () => {},
    });
  }

  download(name: string, progress?: (percent: number) => void): Promise<Uint8Array<ArrayBuffer>> {
    return this.#transfer('download', name, progress, {
      before: () => {},
      after: (path) => this.#files.readFile(path) as Uint8Array<ArrayBuffer>,
    });
  }

  async #list(): Promise<{ access: StorageAccess; keys: readonly string[] }> {
    const access = await this.#requestAccess();
    const { region, bucketName, prefix, accessKey, secretKey, sessionToken } = access;
    this.#storage.settings = { region, bucketName, prefix, url: '', accessKey, secretKey, sessionToken };
    const keys = await new Promise<readonly string[]>((resolve, reject) => {
      this.#storage.getObjects((listed, result) => {
        if (listed && result === CloudStorageResult.Success) resolve(listed);
        else reject(new CloudStorageError(result));
      });
    });
    this.#access = access;
    return { access, keys };
  }

  /** The store gives and takes files of the engine: one lies there for as long as the transfer lasts. */
  async #transfer<Result>(
    way: 'upload' | 'download',
    name: string,
    progress: (percent: number) => void = () => {},
    { before, after }: { before: (path: string) => void; after: (path: string) => Result },
  ): Promise<Result> {
    // Only a listing brings the store new keys.
    const isRenewed = this.#access && this.#access.expiresAt - Date.now() > shortestRest;
    const { prefix } = (isRenewed ? this.#access : undefined) ?? (await this.#list()).access;
    const filePath = `/cloud/${crypto.randomUUID()}`;
    try {
      before(filePath);
      await new Promise<void>((resolve, reject) => {
        this.#storage[way]({ filePath, objectName: prefix + name }, progress, (result) => {
          if (result === CloudStorageResult.Success) resolve();
          else reject(new CloudStorageError(result));
        });
      });
      return after(filePath);
    } finally {
      this.#files.unlink(filePath);
    }
  }
}
