import { expect, test, vi } from 'vitest';
import { fileCacheHooks } from './file-cache.ts';

const photo = { name: 'Photo.PNG', md5: 'ABCDEF', path: '/photo' };
const reported = <Report>(ask: (completion: (report: Report) => void) => void) => new Promise<Report>(ask);

test('the page’s file cache gets hashes in lower case, even if the engine’s are in upper case', async () => {
  const save = vi.fn(async () => {});
  expect(await reported((done) => fileCacheHooks.SaveToFileCache(save, [photo], done))).toBe(true);
  expect(save).toHaveBeenCalledWith([{ ...photo, md5: 'abcdef' }]);

  const content = new Blob(['x']);
  const load = vi.fn(async () => content);
  const loaded = await reported((done) => fileCacheHooks.LoadFromFileCache(load, photo.name, photo.md5, done));
  expect(load).toHaveBeenCalledWith('photo.png', 'abcdef');
  expect(loaded).toEqual({ message: '✅', buffer: content });

  const other = { ...photo, md5: '123' };
  const check = async () => [{ ...photo, md5: 'abcdef' }];
  const missing = await reported((done) => fileCacheHooks.CheckFileCacheMissingFiles(check, [photo, other], done));
  expect(missing).toEqual({ message: '✅', files: [photo] });
});

test('errors in the page’s file cache are reported to the engine, not thrown', async () => {
  const log = vi.spyOn(console, 'error').mockImplementation(() => {});
  const error = new Error('full');
  const fail = () => {
    throw error;
  };
  expect(await reported((done) => fileCacheHooks.SaveToFileCache(fail, [photo], done))).toBe(false);
  expect(await reported((done) => fileCacheHooks.LoadFromFileCache(fail, 'A', 'B', done))).toEqual({
    message: '❌',
    error,
    name: 'a',
    md5: 'b',
  });
  expect(await reported((done) => fileCacheHooks.CheckFileCacheMissingFiles(fail, [photo], done))).toEqual({
    message: '❌',
    error,
  });
  expect(log.mock.calls.map(([text]) => text)).toEqual([
    '❌ ZTFileCache | Save failed',
    '❌ ZTFileCache | Load failed',
    '❌ ZTFileCache | Load failed',
  ]);
  log.mockRestore();
});
