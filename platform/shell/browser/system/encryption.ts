import { createCipheriv, createDecipheriv, randomBytes } from 'node:crypto';
import { readFileSync, rmSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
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

  /** Without its key nothing can be said of a file: whoever asks must not take it for damaged. */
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

  /** A key file that can't be read is an error and never replaced: everything encrypted with it would be lost. */
  #loadKey(): Buffer {
    if (this.#key) return this.#key;
    try {
      writeFileSync(this.#path, randomBytes(keyLength), { flag: 'wx', mode: 0o600 });
    } catch (error) {
      if ((error as NodeJS.ErrnoException).code !== 'EEXIST') {
        // Half a key, as a full disk leaves it, would stand in the way of a whole one for ever.
        rmSync(this.#path, { force: true });
        throw error;
      }
    }
    const key = readFileSync(this.#path);
    if (key.length !== keyLength) throw new Error(`The encryption key in ${this.#path} is damaged`);
    this.#key = key;
    return key;
  }
}
