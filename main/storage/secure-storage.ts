import { existsSync, readFileSync, renameSync, unlinkSync } from 'node:fs';
import { join } from 'node:path';
import { SecureStorageConstant } from '#common';
import { replaceFile } from '#common/node';
import { shell } from '#platform/shell';
import { retryUntilSaved } from './unsaved-data.ts';
import { writeFailures } from './write-failures.ts';

export type Model = Record<string, unknown>;

const instances = new Map<unknown, SecureStorage>();

/**
 * One encrypted file of local data. Operations return texts, so that a page can see from the result what happened. Data
 * is never overwritten unread: a file that can't be decrypted is renamed, and after any other read error all writes are
 * refused until a read succeeds. Data that the disk didn't take is kept in memory, read from there, and written again
 * until that succeeds.
 */
export abstract class SecureStorage {
  /** Why the last read failed, if the file may still contain data. */
  #unread: string | undefined;
  /** The current text, if it is newer than the file because the last write failed. */
  #unsaved: string | undefined;
  readonly #retry = () => this.#unsaved === undefined || this.#save(this.#unsaved) === SecureStorageConstant.SUCCESS;

  /** Returns the single instance of this class. */
  static getInstance<Store extends SecureStorage>(this: new () => Store): Store {
    const store = (instances.get(this) as Store | undefined) ?? new this();
    instances.set(this, store);
    return store;
  }

  /** Whether the last read failed. Its empty result then doesn't mean that there is no data. */
  get isUnread(): boolean {
    return this.#unread !== undefined;
  }

  abstract storageFilePath(): string;

  get persistedFilePath(): string {
    return join(shell().application.folder('user-data'), this.storageFilePath());
  }

  /** Returns the decrypted text, or an error message. */
  readFromFileSystem(): string {
    const content = this.#read();
    return 'text' in content ? content.text : content.failure;
  }

  writeToFileSystem(text: string): string {
    return this.#told(this.#write(text));
  }

  #write(text: string): string {
    if (this.#unread !== undefined) return this.#unread;
    const before = this.#look();
    if ('failure' in before && !before.missing) return before.failure;
    const result = this.#save(text);
    if (result !== SecureStorageConstant.SUCCESS) {
      this.#unsaved = text;
      retryUntilSaved(this.#retry);
    }
    return result;
  }

  #save(text: string): string {
    return attempt(() => {
      replaceFile(this.persistedFilePath, shell().encryption.encrypt(text));
      this.#unsaved = undefined;
    });
  }

  getValue(): string {
    const content = this.#read();
    if ('text' in content) return content.text;
    return content.missing ? SecureStorageConstant.FILE_NOT_FOUND : content.failure;
  }

  setValue(text: string): string {
    return this.writeToFileSystem(text);
  }

  delete(): string {
    this.#unsaved = undefined;
    const result = attempt(() => {
      unlinkSync(this.persistedFilePath);
      this.#unread = undefined;
    });
    return existsSync(this.persistedFilePath) ? this.#told(result) : result;
  }

  /** Returns null if there is no file, or none that contains a JSON object. */
  getModel(): Model | null {
    const content = this.#read();
    if ('failure' in content) return null;
    const model = parseObject(content.text);
    if (!model) this.#moveAside();
    return model;
  }

  /** Merges the patch into the stored fields. A field set to undefined is removed; null is stored. */
  updateModel(patch: Model): string {
    return this.setModel({ ...this.getModel(), ...patch });
  }

  setModel(model: Model): string {
    return this.writeToFileSystem(JSON.stringify(model));
  }

  /** Handles a page's request to the store. */
  SecureStorageAction(action: string, value: string): string {
    switch (action) {
      case SecureStorageConstant.ACTION_UPDATE:
        return this.#update(value);
      case SecureStorageConstant.ACTION_SET:
        return this.setValue(value);
      case SecureStorageConstant.ACTION_READ:
        return this.getValue();
      case SecureStorageConstant.ACTION_DELETE:
        return this.delete();
      default:
        throw new Error(`Unknown storage action: ${action}`);
    }
  }

  /** Reports a failed write to everyone who listens, because the caller may ignore the result. */
  #told(result: string): string {
    if (result === SecureStorageConstant.SUCCESS) return result;
    console.error(`${this.storageFilePath()} could not be written:`, result);
    writeFailures.emit('failed', this.storageFilePath(), result);
    return result;
  }

  #update(value: string): string {
    let patch: unknown;
    try {
      patch = JSON.parse(value);
    } catch (error) {
      return messageOf(error);
    }
    return isObject(patch) ? this.updateModel(patch) : 'The update is not a JSON object';
  }

  #read(): Content {
    const content = this.#look();
    this.#unread = 'failure' in content && !content.missing ? content.failure : undefined;
    return content;
  }

  #look(): Content {
    if (this.#unsaved !== undefined) return { text: this.#unsaved };
    let bytes: Uint8Array;
    try {
      bytes = readFileSync(this.persistedFilePath);
    } catch (error) {
      return { failure: messageOf(error), missing: (error as NodeJS.ErrnoException).code === 'ENOENT' };
    }
    const { encryption } = shell();
    if (!encryption.isAvailable()) return { failure: 'The encryption is not available', missing: false };
    try {
      return { text: encryption.decrypt(bytes) };
    } catch (error) {
      return { failure: messageOf(error), missing: this.#moveAside() };
    }
  }

  /** Renames a damaged file. Returns whether that worked. */
  #moveAside(): boolean {
    const kept = `${this.persistedFilePath}.damaged-${Date.now()}`;
    try {
      renameSync(this.persistedFilePath, kept);
      console.warn(`${this.storageFilePath()} could not be read; it is kept as ${kept}`);
      return true;
    } catch (error) {
      console.error(`${this.storageFilePath()} could not be read, nor moved aside:`, error);
      return false;
    }
  }
}

type Content = { text: string } | { failure: string; missing: boolean };

function attempt(work: () => void): string {
  try {
    work();
    return SecureStorageConstant.SUCCESS;
  } catch (error) {
    return messageOf(error);
  }
}

function parseObject(text: string): Model | null {
  try {
    const value: unknown = JSON.parse(text);
    return isObject(value) ? value : null;
  } catch {
    return null;
  }
}

function isObject(value: unknown): value is Model {
  return typeof value === 'object' && value !== null && !Array.isArray(value);
}

function messageOf(error: unknown): string {
  return error instanceof Error ? error.message : String(error);
}
