import { createCipheriv, createDecipheriv, randomBytes } from 'node:crypto';
import { existsSync, readFileSync, renameSync } from 'node:fs';
import { join } from 'node:path';
import { createFile } from '#common/node';
import type { Encryption } from '#platform/shell';

const version = 1;
const ivLength = 12;
const tagLength = 16;
const keyLength = 32;

/** AES-256-GCM with a random key in a file that only the user can read. */
export class FileKeyEncryption implements Encryption {
  readonly #path: string;
  #key: Buffer | undefined;

  constructor(folder: string) {
    this.#path = join(folder, 'encryption.key');
  }

  /** Whether the key can be read. If not, callers must not treat their encrypted files as damaged. */
  isAvailable(): boolean {
    try {
      this.#loadKey();
      return true;
    } catch {
      return false;
    }
  }

  encrypt(text: string): Uint8Array {
    const iv = randomBytes(ivLength);
    const cipher = createCipheriv('aes-256-gcm', this.#loadKey(), iv);
    const body = Buffer.concat([cipher.update(text, 'utf8'), cipher.final()]);
    return Buffer.concat([Buffer.from([version]), iv, cipher.getAuthTag(), body]);
  }

  decrypt(bytes: Uint8Array): string {
    const sealed = Buffer.from(bytes.buffer, bytes.byteOffset, bytes.byteLength);
    const bodyStart = 1 + ivLength + tagLength;
    if (sealed.length < bodyStart || sealed[0] !== version) throw new Error('These bytes were not encrypted here');
    const decipher = createDecipheriv('aes-256-gcm', this.#loadKey(), sealed.subarray(1, 1 + ivLength));
    decipher.setAuthTag(sealed.subarray(1 + ivLength, bodyStart));
    return Buffer.concat([decipher.update(sealed.subarray(bodyStart)), decipher.final()]).toString('utf8');
  }

  /**
   * Loads the key, or creates the first one. An unreadable key is never replaced, because it may be readable later, and
   * everything encrypted with it would be lost.
   */
  #loadKey(): Buffer {
    if (this.#key) return this.#key;
    // Not if there is one: a full disk would refuse the new file, and the key couldn't be loaded.
    if (!existsSync(this.#path)) createFile(this.#path, randomBytes(keyLength));
    let key = readFileSync(this.#path);
    if (key.length !== keyLength) {
      // The file has no complete key, perhaps because of a crash. What was encrypted with it is lost, so start with a
      // new one.
      renameSync(this.#path, `${this.#path}.damaged-${Date.now()}`);
      createFile(this.#path, randomBytes(keyLength));
      key = readFileSync(this.#path);
    }
    this.#key = key;
    return key;
  }
}
