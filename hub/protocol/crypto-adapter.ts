import type { Bytes } from './envelope.ts';

/** A key that only its adapter can read. */
export type KeyHandle = unknown;

export interface SigningKeys {
  signingHandle: KeyHandle;
  verifyingHandle: KeyHandle;
}

/** The interface to the platform's cryptography, the same in pages and in the main process. */
export interface CryptoAdapter {
  generateEphemeralKeyPair(): Promise<{ keyHandle: KeyHandle; publicKey: Bytes }>;
  importPeerPublicKey(publicKey: Bytes): Promise<{ peerHandle: KeyHandle }>;
  deriveSharedSecret(keyHandle: KeyHandle, peerHandle: KeyHandle): Promise<{ sharedHandle: KeyHandle }>;
  encrypt(sharedHandle: KeyHandle, initVector: Bytes, plain: Bytes): Promise<Bytes>;
  /** Rejects if the encrypted data was changed. */
  decrypt(sharedHandle: KeyHandle, initVector: Bytes, secured: Bytes): Promise<Bytes>;
  /** Slow: a third of a second, at worst more than one. */
  generateJwtKeyPair(): Promise<SigningKeys>;
  signJwt(payloadJson: string, signingHandle: KeyHandle): Promise<string>;
  verifyJwt(token: string, verifyingHandle: KeyHandle): Promise<{ valid: boolean; claimsJson: string }>;
  randomBytes(count: number): Bytes;
  releaseHandle(handle: KeyHandle): void;
}
