import { afterEach, expect, test, vi } from 'vitest';

const bytes = Uint8Array.from({ length: 1000 }, (_, at) => (at * 7) % 256);

afterEach(() => {
  vi.unstubAllGlobals();
  vi.resetModules();
});

test.each([
  ['in Node.js', false],
  ['in an engine without Buffer', true],
])('bytes are converted to Base64 and back %s', async (_, without) => {
  const expected = Buffer.from(bytes).toString('base64');
  if (without) vi.stubGlobal('Buffer', undefined);
  const { fromBase64, toBase64 } = await import('./base64.ts');
  expect(toBase64(bytes)).toBe(expected);
  expect(toBase64(bytes.subarray(1, 4))).toBe('Bw4V');
  expect(fromBase64(expected)).toEqual(bytes);
});
