import { mkdirSync, mkdtempSync, readdirSync, rmSync, statSync, symlinkSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { FileKeyEncryption } from './encryption.ts';

test('an encrypted text can be decrypted after a restart, unless it was altered', () => {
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
});

test("an empty key file is replaced, and encryption is unavailable while the key file can't be read", () => {
  const folder = mkdtempSync(join(tmpdir(), 'tessaro-key-'));
  const key = join(folder, 'encryption.key');
  writeFileSync(key, '');
  const encryption = new FileKeyEncryption(folder);
  expect(encryption.decrypt(encryption.encrypt('x'))).toBe('x');
  expect(new FileKeyEncryption(folder).decrypt(encryption.encrypt('y'))).toBe('y');
  expect(readdirSync(folder).sort()).toEqual(['encryption.key', expect.stringContaining('encryption.key.damaged-')]);

  rmSync(key);
  mkdirSync(key);
  expect(new FileKeyEncryption(folder).isAvailable()).toBe(false);
  rmSync(key, { recursive: true });
  expect(encryption.isAvailable()).toBe(true);
});

test.skipIf(process.platform !== 'linux')('the key can be read while the disk is full', () => {
  const folder = mkdtempSync(join(tmpdir(), 'tessaro-key-'));
  const sealed = new FileKeyEncryption(folder).encrypt('x');
  // The disk refuses everything that is written into a new file.
  symlinkSync('/dev/full', join(folder, `encryption.key.${process.pid}.new`));
  expect(new FileKeyEncryption(folder).decrypt(sealed)).toBe('x');
});
