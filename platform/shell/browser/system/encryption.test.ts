import { mkdtempSync, statSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { FileKeyEncryption } from './encryption.ts';

test('a text comes back after a restart, a changed or foreign one never does, and a damaged key is kept', () => {
  const folder = mkdtempSync(join(tmpdir(), 'tessaro-key-'));
  const sealed = new FileKeyEncryption(folder).encrypt('Grüße');
  const restarted = new FileKeyEncryption(folder);
  expect(restarted.decrypt(sealed)).toBe('Grüße');
  expect(Buffer.from(sealed).includes('Grüße')).toBe(false);
  for (const at of [0, 5, 20, sealed.length - 1]) {
    const changed = Uint8Array.from(sealed);
    changed[at]! ^= 1;
    expect(() => restarted.decrypt(changed)).toThrow();
  }
  expect(() => restarted.decrypt(new Uint8Array(3))).toThrow();
  const key = join(folder, 'encryption.key');
  if (process.platform !== 'win32') expect(statSync(key).mode & 0o777).toBe(0o600);
  writeFileSync(key, 'short');
  expect(() => new FileKeyEncryption(folder).encrypt('x')).toThrow('damaged');
  expect([restarted.isAvailable(), new FileKeyEncryption(folder).isAvailable()]).toEqual([true, false]);
});
