import { expect, test, vi } from 'vitest';
import { fileHooks } from './file-hooks.ts';

test('a failed write is logged and reported to the engine, not thrown', async () => {
  const log = vi.spyOn(console, 'error').mockImplementation(() => {});
  const full = fileHooks({
    writeFile: () => {
      throw new Error('full');
    },
  });
  expect(full.WriteBufferToFile(new Uint8Array(1), '/a')).toBe(0);
  expect(log).toHaveBeenCalledWith('WhiteboardSDK: FS.writeFile failed, path=/a, error=full');
  expect(await new Promise((resolve) => full.WriteBlobToFile('/a', new Blob(['a']), resolve))).toBe(false);
});

test.each([
  [255, '0x000000ff'],
  [-1, '0xffffffff'],
])('the report on an unreadable archive shows its first bytes, %i, as %s', (magic, sign) => {
  vi.useFakeTimers();
  vi.stubGlobal('document', { hidden: false });
  fileHooks({ writeFile: () => {} }).ReportZipReaderFailure('/a.zip', 1, 12, magic);
  const text = `WhiteboardSDK: zip reader failed, path=/a.zip, exists=1, size=12, magic=${sign}, hidden=false`;
  expect(() => vi.runAllTimers()).toThrow(text);
  vi.useRealTimers();
});
