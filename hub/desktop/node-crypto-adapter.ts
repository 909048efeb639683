import { createCipheriv, createDecipheriv, KeyObject, type webcrypto } from 'node:crypto';
import { type Bytes, type KeyHandle, WebCryptoAdapter } from '#hub';

const CIPHER = 'aes-256-gcm';
const TAG_BYTES = 16;

/**
 * The main process's cryptography. Frames are encrypted synchronously: Web Crypto uses a thread pool, which takes
 * longer than the cipher itself.
 */
export class NodeCryptoAdapter extends WebCryptoAdapter {
  override async deriveSharedSecret(...agreement: Parameters<WebCryptoAdapter['deriveSharedSecret']>) {
    const { sharedHandle } = await super.deriveSharedSecret(...agreement);
    return { sharedHandle: KeyObject.from(sharedHandle as webcrypto.CryptoKey) };
  }

  override async encrypt(sharedHandle: KeyHandle, initVector: Bytes, plain: Bytes): Promise<Bytes> {
    const cipher = createCipheriv(CIPHER, sharedHandle as KeyObject, initVector);
    const secured = new Uint8Array(plain.length + TAG_BYTES);
    secured.set(cipher.update(plain));
    cipher.final();
    secured.set(cipher.getAuthTag(), plain.length);
    return secured;
  }

  override async decrypt(sharedHandle: KeyHandle, initVector: Bytes, secured: Bytes): Promise<Bytes> {
    const decipher = createDecipheriv(CIPHER, sharedHandle as KeyObject, initVector, { authTagLength: TAG_BYTES });
    decipher.setAuthTag(secured.subarray(-TAG_BYTES));
    const plain = decipher.update(secured.subarray(0, -TAG_BYTES));
    // Throws if the authentication tag is wrong.
    decipher.final();
    return plain as Bytes;
  }
}
