/*
 * Runs two encoders against each other with real Web Crypto, through the whole key exchange:
 * generate, swap public keys, derive, then encrypt and decrypt. The tests cover altered data, a
 * bad key after a successful agreement, and steps taken too early.
 */
import { expect, test } from 'vitest';
import { ChannelEncoder, WebCryptoAdapter } from '#hub';

async function createPair() {
  const [one, other] = [new ChannelEncoder(new WebCryptoAdapter()), new ChannelEncoder(new WebCryptoAdapter())];
  await Promise.all([one.generateKeyPair(), other.generateKeyPair()]);
  await one.importRemotePublicKey(other.exportPublicKey());
  await other.importRemotePublicKey(one.exportPublicKey());
  await Promise.all([one.deriveSharedKey(), other.deriveSharedKey()]);
  return { one, other };
}

test('the other end can decrypt a message, unless it was altered', async () => {
  const { one, other } = await createPair();
  const [first, second] = [await one.encryptMessage('zwölf'), await one.encryptMessage('zwölf')];
  // Each message gets a new random vector, so equal texts don't produce equal ciphertexts.
  expect(first.initVector).not.toEqual(second.initVector);
  expect(first.secureData).not.toEqual(second.secureData);
  expect(await other.decryptMessage(first.initVector, first.secureData.buffer)).toBe('zwölf');
  // AES-GCM authenticates the data, so a single flipped bit makes decryption reject instead of
  // returning a wrong text.
  first.secureData[0]! ^= 1;
  await expect(other.decryptMessage(first.initVector, first.secureData)).rejects.toThrow();
});

test("an invalid public key doesn't replace the agreed key", async () => {
  const { one, other } = await createPair();
  // Neither step is awaited before the next starts: the derivation chains onto the pending import,
  // fails with it, and then restores the earlier shared key.
  const steps = [one.importRemotePublicKey(new Uint8Array(65)), one.deriveSharedKey()];
  expect((await Promise.allSettled(steps)).map(({ status }) => status)).toEqual(['rejected', 'rejected']);
  const { initVector, secureData } = await other.encryptMessage('still here');
  expect(await one.decryptMessage(initVector, secureData)).toBe('still here');
});

test('a step of the key exchange fails with a clear error if an earlier step is missing', async () => {
  const encoder = new ChannelEncoder(new WebCryptoAdapter());
  // This method throws synchronously, so it needs a wrapping function; the other two return
  // rejected promises.
  expect(() => encoder.exportPublicKey()).toThrow('Local key pair not generated.');
  await expect(encoder.deriveSharedKey()).rejects.toThrow('Both local key pair and remote public key must be set.');
  await expect(encoder.encryptMessage('')).rejects.toThrow('Shared key not derived.');
});
