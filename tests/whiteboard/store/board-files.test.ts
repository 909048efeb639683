import { mkdtempSync, rmSync, truncateSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { Page } from 'playwright-core';
import { afterAll, expect } from 'vitest';
import type { FileRecord } from '#platform/engine';
import { test } from '../board.fixture.ts';

const folder = mkdtempSync(join(tmpdir(), 'tessaro-film-'));
const film = join(folder, 'film.mp4');
writeFileSync(film, '');
truncateSync(film, 100 * 2 ** 20);
/** The hash of the video's contents, as other programs compute it. */
const hashOfFilm = '2f282b84e7e608d5852449ed940bfc51';

afterAll(() => rmSync(folder, { recursive: true }));

/** Names files in the board whose contents are missing. */
const name = (page: Page, ids: readonly string[]) =>
  page.evaluate((all) => {
    const record = (id: string): FileRecord => ({ kind: 'file', id, name: id, type: 'video/mp4', byteLength: 1 });
    const changes = all.map((id) => ({ type: 'put', record: record(id) }));
    window.whiteboard.context!.engine!.receive({ time: Date.now(), author: 'somebody', changes });
  }, ids);

const sizeOf = (page: Page, id: string) =>
  page.evaluate((one) => window.whiteboard.context!.engine!.getFile(one)?.size, id);

test('a large video is imported without blocking the page, and is still in the cache after a reload', async ({
  board,
}) => {
  const { page } = board;
  await page.evaluate(() => document.body.append(Object.assign(document.createElement('input'), { type: 'file' })));
  await page.locator('input[type=file]').last().setInputFiles(film);
  const { record, frames } = await page.evaluate(async () => {
    const [file] = [...document.querySelectorAll<HTMLInputElement>('input[type=file]')].at(-1)!.files!;
    let frames = 0;
    const count = () => {
      frames += 1;
      requestAnimationFrame(count);
    };
    count();
    const record = await window.whiteboard.context!.engine!.addFile(file!, { name: 'Film.MP4', type: 'video/mp4' });
    return { record, frames };
  });
  expect(record).toEqual({
    kind: 'file',
    id: hashOfFilm,
    name: 'Film.MP4',
    type: 'video/mp4',
    byteLength: 100 * 2 ** 20,
  });
  expect(frames).toBeGreaterThan(10);
  const isKept = () =>
    page.evaluate(async (md5) => {
      const missing = await window.whiteboard.fileCache!.checkMissingFiles([{ name: '', path: '', md5 }]);
      return missing.length === 0;
    }, hashOfFilm);
  await expect.poll(isKept).toBe(true);

  await page.reload();
  await page.getByRole('toolbar').waitFor();
  expect(await sizeOf(page, hashOfFilm)).toBeUndefined();
  await name(page, [hashOfFilm]);
  await expect.poll(() => sizeOf(page, hashOfFilm)).toBe(100 * 2 ** 20);
});

test('a cached file that doesn’t match its hash isn’t used', async ({ board }) => {
  const { page } = board;
  const [wrong, right] = ['0'.repeat(32), '9a0364b9e99bb480dd25e1f0284c8555'];
  await page.evaluate(
    async ([wrong, right]) => {
      const { instance, fileCache } = window.whiteboard;
      instance!.FS.writeFile('file', new TextEncoder().encode('content'));
      await fileCache!.saveIfNeeded([wrong!, right!].map((md5) => ({ name: 'file', md5, path: 'file' })));
    },
    [wrong, right],
  );
  await name(page, [wrong, right]);
  await expect.poll(() => sizeOf(page, right)).toBe(7);
  expect(await sizeOf(page, wrong)).toBeUndefined();
});
