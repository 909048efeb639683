/*
 * Checks that the Node and Web Crypto adapters produce the same frame format. Each side generates
 * a key pair, imports the other's public key and derives the shared key, in that order. Messages
 * then go both ways before altered ones are tried.
 */
import { expect, test } from 'vitest';
import { ChannelEncoder, WebCryptoAdapter } from '#hub';
import { NodeCryptoAdapter } from '#hub/desktop';

test("the page and the main process decrypt each other's messages and reject altered ones", async () => {
  const [main, page] = [new ChannelEncoder(new NodeCryptoAdapter()), new ChannelEncoder(new WebCryptoAdapter())];
  await Promise.all([main.generateKeyPair(), page.generateKeyPair()]);
  await main.importRemotePublicKey(page.exportPublicKey());
  await page.importRemotePublicKey(main.exportPublicKey());
  await Promise.all([main.deriveSharedKey(), page.deriveSharedKey()]);
  // The umlaut takes two bytes, so 120,000 characters become 140,000 bytes and mixed-up lengths
  // would show.
  const text = 'zwölf '.repeat(20_000);
  const sent = await main.encryptMessage(text);
  expect(await page.decryptMessage(sent.initVector, sent.secureData)).toBe(text);
  const { initVector, secureData } = await page.encryptMessage(text);
  expect(await main.decryptMessage(initVector, secureData)).toBe(text);

  await expect(main.decryptMessage(initVector, secureData.subarray(1))).rejects.toThrow();
  // Five bytes are shorter than the 16-byte authentication tag.
  await expect(main.decryptMessage(initVector, secureData.subarray(0, 5))).rejects.toThrow();
  // Flips one bit in place, so it has to come after the checks that use the intact data.
  secureData[7]! ^= 1;
  await expect(main.decryptMessage(initVector, secureData)).rejects.toThrow();
});
