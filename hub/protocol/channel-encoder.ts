import type { CryptoAdapter, KeyHandle } from './crypto-adapter.ts';
import type { Bytes } from './envelope.ts';

const INIT_VECTOR_BYTES = 12;

/** One end of an encrypted channel: agrees on a key with the other end, and encrypts texts with it. */
export class ChannelEncoder {
  readonly #crypto: CryptoAdapter;
  #local: { keyHandle: KeyHandle; publicKey: Bytes } | undefined;
  #peer: Promise<{ peerHandle: KeyHandle }> | undefined;
  /** The shared key. It is a promise, so that a frame that arrives while the key is being derived waits for it. */
  #shared: Promise<{ sharedHandle: KeyHandle }> | undefined;

  constructor(crypto: CryptoAdapter) {
    this.#crypto = crypto;
  }

  async generateKeyPair(): Promise<void> {
    this.#local = await this.#crypto.generateEphemeralKeyPair();
  }

  /** Returns a copy, because a transport may transfer its buffer. */
  exportPublicKey(): Bytes {
    if (!this.#local) throw new Error('Local key pair not generated.');
    return this.#local.publicKey.slice();
  }

  async importRemotePublicKey(publicKey: Uint8Array | ArrayBuffer): Promise<void> {
    this.#peer = this.#crypto.importPeerPublicKey(new Uint8Array(publicKey));
    await this.#peer;
  }

  async deriveSharedKey(): Promise<void> {
    const [local, peer, before] = [this.#local, this.#peer, this.#shared];
    if (!local || !peer) throw new Error('Both local key pair and remote public key must be set.');
    const shared = peer.then(({ peerHandle }) => this.#crypto.deriveSharedSecret(local.keyHandle, peerHandle));
    this.#shared = shared;
    try {
      await shared;
    } catch (error) {
      // An invalid key from a new peer must not replace the agreed one.
      if (this.#shared === shared) this.#shared = before;
      throw error;
    }
  }

  async encryptMessage(text: string): Promise<{ initVector: Bytes; secureData: Bytes }> {
    const sharedHandle = await this.#sharedHandle();
    const initVector = this.#crypto.randomBytes(INIT_VECTOR_BYTES);
    const secureData = await this.#crypto.encrypt(sharedHandle, initVector, new TextEncoder().encode(text));
    return { initVector, secureData };
  }

  async decryptMessage(initVector: Uint8Array, secureData: Uint8Array | ArrayBuffer): Promise<string> {
    const sharedHandle = await this.#sharedHandle();
    const plain = await this.#crypto.decrypt(sharedHandle, asBytes(initVector), asBytes(secureData));
    return new TextDecoder().decode(plain);
  }

  destroy(): void {
    const handles = [Promise.resolve(this.#local?.keyHandle)];
    if (this.#peer) handles.push(this.#peer.then(({ peerHandle }) => peerHandle));
    if (this.#shared) handles.push(this.#shared.then(({ sharedHandle }) => sharedHandle));
    for (const handle of handles) {
      // If the key couldn't be created, there is nothing to release.
      handle.then((key) => key && this.#crypto.releaseHandle(key)).catch(() => {});
    }
    this.#local = undefined;
    this.#peer = undefined;
    this.#shared = undefined;
  }

  async #sharedHandle(): Promise<KeyHandle> {
    if (!this.#shared) throw new Error('Shared key not derived.');
    return (await this.#shared).sharedHandle;
  }
}

/**
 * Converts bytes for the platform's cryptography. Transports may deliver plain buffers or views of shared ones, which
 * it doesn't accept.
 */
function asBytes(value: Uint8Array | ArrayBuffer): Bytes {
  return value instanceof Uint8Array && value.buffer instanceof ArrayBuffer ? (value as Bytes) : new Uint8Array(value);
}
