/*
 * Implements key agreement, message encryption and token signing with Web Crypto. The handles it
 * gives out are plain `CryptoKey` objects, which callers pass back without looking inside. A
 * channel's key comes from an own private key and the peer's imported public key; tokens use a
 * separate RSA pair. Nothing is stored between calls, so one adapter can serve many channels.
 */
import { bytesOf, decodeBase64Url, encodeBase64Url } from './base64url.ts';
import type { CryptoAdapter, KeyHandle, SigningKeys } from './crypto-adapter.ts';
import type { Bytes } from './envelope.ts';

const CURVE = { name: 'ECDH', namedCurve: 'P-256' };
const CIPHER = { name: 'AES-GCM', length: 256 };
const SIGNATURE = 'RSASSA-PKCS1-v1_5';
/**
 * The header is the same for each token, so it is encoded just once.
 */
const TOKEN_HEADER = encodeBase64Url(JSON.stringify({ alg: 'RS256', typ: 'JWT' }));

/** Uses Web Crypto, which exists in pages and in Node.js. */
export class WebCryptoAdapter implements CryptoAdapter {
  async generateEphemeralKeyPair(): Promise<{ keyHandle: KeyHandle; publicKey: Bytes }> {
    const pair = (await crypto.subtle.generateKey(CURVE, true, ['deriveKey', 'deriveBits'])) as CryptoKeyPair;
    return { keyHandle: pair.privateKey, publicKey: await exportRaw(pair.publicKey) };
  }

  async importPeerPublicKey(publicKey: Bytes): Promise<{ peerHandle: KeyHandle }> {
    // An ECDH public key must be imported with no usages, since only the private key derives.
    // Import rejects bytes that aren't a point on the curve.
    return { peerHandle: await crypto.subtle.importKey('raw', publicKey, CURVE, true, []) };
  }

  async deriveSharedSecret(keyHandle: KeyHandle, peerHandle: KeyHandle): Promise<{ sharedHandle: KeyHandle }> {
    const agreement = { name: CURVE.name, public: peerHandle as CryptoKey };
    const uses: KeyUsage[] = ['encrypt', 'decrypt'];
    // Both ends get the same key, because each combines its own private key with the other's
    // public one. `false` keeps the result from being exported.
    return { sharedHandle: await crypto.subtle.deriveKey(agreement, keyHandle as CryptoKey, CIPHER, false, uses) };
  }

  async encrypt(sharedHandle: KeyHandle, initVector: Bytes, plain: Bytes): Promise<Bytes> {
    const cipher = { name: CIPHER.name, iv: initVector };
    // The result is 16 bytes longer than the input, because AES-GCM appends its authentication
    // tag: 6 bytes become 22. The caller must not use an `initVector` twice with the same key.
    return new Uint8Array(await crypto.subtle.encrypt(cipher, sharedHandle as CryptoKey, plain));
  }

  async decrypt(sharedHandle: KeyHandle, initVector: Bytes, secured: Bytes): Promise<Bytes> {
    const cipher = { name: CIPHER.name, iv: initVector };
    return new Uint8Array(await crypto.subtle.decrypt(cipher, sharedHandle as CryptoKey, secured));
  }

  async generateJwtKeyPair(): Promise<SigningKeys> {
    const algorithm = {
      name: SIGNATURE,
      modulusLength: 2048,
      publicExponent: new Uint8Array([1, 0, 1]),
      hash: 'SHA-256',
    };
    const pair = (await crypto.subtle.generateKey(algorithm, true, ['sign', 'verify'])) as CryptoKeyPair;
    return { signingHandle: pair.privateKey, verifyingHandle: pair.publicKey };
  }

  async signJwt(payloadJson: string, signingHandle: KeyHandle): Promise<string> {
    const signed = `${TOKEN_HEADER}.${encodeBase64Url(payloadJson)}`;
    // The signature covers the encoded text `header.payload`, not the JSON, so verification must
    // use the received text unchanged.
    const signature = await crypto.subtle.sign(SIGNATURE, signingHandle as CryptoKey, bytesOf(signed));
    return `${signed}.${encodeBase64Url(new Uint8Array(signature))}`;
  }

  async verifyJwt(token: string, verifyingHandle: KeyHandle): Promise<{ valid: boolean; claimsJson: string }> {
    const [header, payload, signature] = token.split('.');
    let claimsJson = '';
    try {
      // An empty part counts as missing, so a token that ends in a dot is invalid too.
      if (!header || !payload || !signature) return { valid: false, claimsJson };
      // The claims are returned even if the signature turns out wrong, so callers must look at
      // `valid` first. Expiry isn't checked here.
      claimsJson = decodeBase64Url(payload);
      const valid = await crypto.subtle.verify(
        SIGNATURE,
        verifyingHandle as CryptoKey,
        bytesOf(decodeBase64Url(signature)),
        bytesOf(`${header}.${payload}`),
      );
      return { valid, claimsJson };
    } catch {
      return { valid: false, claimsJson };
    }
  }

  randomBytes(count: number): Bytes {
    // `getRandomValues` throws for more than 65,536 bytes.
    return crypto.getRandomValues(new Uint8Array(count));
  }

  /** Does nothing: the platform frees keys itself. */
  releaseHandle(): void {}
}

async function exportRaw(key: CryptoKey): Promise<Bytes> {
  return new Uint8Array(await crypto.subtle.exportKey('raw', key));
}
