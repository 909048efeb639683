import { expect, test, vi } from 'vitest';
import { FileSystem } from '../platform/engine/door/file-system.ts';
import { convertFileToProjectFormat } from './older-lessons.ts';

/** An engine that needs a moment, and can't read what says so. */
function engineWith(files: FileSystem) {
  const convertToZenthra = async (path: string) => {
    await Promise.resolve();
    const text = new TextDecoder().decode(files.readFile(path));
    if (text === 'broken') throw new Error('It is broken');
    files.writeFile(`${path}.zenthra`, new TextEncoder().encode(`board of ${text}`));
    return `${path}.zenthra`;
  };
  return { FS: files, convertToZenthra } as never;
}

test('two files of one name are converted at once, and nothing stays behind, whatever goes wrong', async () => {
  const files = new FileSystem();
  const written = vi.spyOn(files, 'writeFile');
  const results = await Promise.all(
    ['one', 'two', 'broken'].map((text) =>
      convertFileToProjectFormat(engineWith(files), new File([text], 'Unit 3.final.iwb'), undefined as never).then(
        async (file) => [file.name, await file.text()],
        (error: Error) => error.message,
      ),
    ),
  );
  expect(results).toEqual([['Unit 3.zenthra', 'board of one'], ['Unit 3.zenthra', 'board of two'], 'It is broken']);
  const paths = written.mock.calls.map(([path]) => path);
  expect(paths).toHaveLength(5);
  for (const path of paths) expect(() => files.readFile(path)).toThrow('no file');
});
