import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { chromium, type Page } from 'playwright-core';
import { afterAll, beforeAll, beforeEach, expect, test } from 'vitest';
import { type Cloud, startCloud } from '#platform/cloud';
import { browserArguments } from '../../../tools/test-browser.ts';
import type { ZTFileCache } from '../../../whiteboard/file-cache/zt-file-cache.ts';
import { bundleScript } from '../../bundle-script.ts';

const MiB = 2 ** 20;

interface Desk {
  cache: ZTFileCache;
  /** Saves a file of this size under a name that stands for its hash. */
  save(name: string, megabytes: number): Promise<void>;
  names(): Promise<readonly string[]>;
}

declare global {
  interface Window {
    desk: Desk;
  }
}

let cloud: Cloud;
let script: string;
let page: Page;

beforeAll(async () => {
  cloud = await startCloud();
  script = await bundleScript(join(import.meta.dirname, 'page.ts'));
});
afterAll(() => cloud?.stop());
beforeEach(async () => {
  // With a profile of its own: private windows count what they keep in another way.
  const profile = mkdtempSync(join(tmpdir(), 'tessaro-profile-'));
  const context = await chromium.launchPersistentContext(profile, {
    executablePath: process.env.TESSARO_BROWSER,
    args: browserArguments(),
  });
  page = await context.newPage();
  return async () => {
    await context.close();
    rmSync(profile, { recursive: true, force: true });
  };
});

/** Opens a page with a cache. `quota` is the browser's limit for it in megabytes. */
async function open(quota: number): Promise<void> {
  await page.goto(new URL('/visitor', cloud.settings.stages!.ohdev!.ZT_DRIVE_REDIRECT_URL).href);
  const session = await page.context().newCDPSession(page);
  const origin = new URL(page.url()).origin;
  await session.send('Storage.overrideQuotaForOrigin', { origin, quotaSize: quota * MiB });
  await page.addScriptTag({ content: script, type: 'module' });
  await page.waitForFunction(() => 'parts' in window);
  await page.evaluate(async (quota) => {
    // This browser tells sites no small quota.
    navigator.storage.estimate = async () => ({ quota });
    const files = new window.parts.FileSystem();
    const cache = new window.parts.ZTFileCache(files, { printDebugFileCacheLogs: true });
    const save = async (name: string, megabytes: number) => {
      files.link(
        name,
        new Blob([crypto.getRandomValues(new Uint8Array(16)), new Uint8Array(megabytes * 2 ** 20 - 16)]),
      );
      await cache.saveIfNeeded([{ name, md5: name, path: name }]);
    };
    const names = async () => {
      const { entries } = await cache.getFetchDatabaseStats();
      return entries.map(({ md5 }) => md5);
    };
    // Opens the database too.
    await cache.checkMissingFiles([]);
    window.desk = { cache, save, names };
  }, quota * MiB);
}

test.each([
  ['a small disk', 6 * 1024, 3 * 1024],
  ['a large disk', 20 * 1024, 4 * 1024],
])('on %s, the cache uses at most half the space and 4 GB, and a file only a part of it', async (_, quota, total) => {
  await open(quota);
  const limits = () => page.evaluate(() => [window.desk.cache.getTotalLimit(), window.desk.cache.getFileLimit()]);
  await expect.poll(limits).toEqual([total * MiB, 0.7 * total * MiB]);
});

test('cached files survive a reload, and a full cache drops the least recently used ones', async () => {
  await open(40);
  await page.evaluate(async () => {
    const { cache, save } = window.desk;
    for (const name of ['a', 'b', 'c', 'd']) await save(name, 4);
    await cache.loadIfExist('a', 'a');
  });
  await open(40);
  const seen = await page.evaluate(async () => {
    const { cache, save, names } = window.desk;
    const before = await names();
    await save('e', 9);
    await save('f', 15);
    const refs = ['a', 'b', 'c', 'd', 'e', 'f'].map((name) => ({ name, md5: name, path: '' }));
    const missing = await cache.checkMissingFiles(refs);
    const loaded = await Promise.all(
      refs.map(async ({ name }) => (await cache.loadIfExist(name, name)).size / 2 ** 20),
    );
    return { before, missing: missing.map(({ name }) => name), loaded };
  });
  expect(seen).toEqual({ before: ['b', 'c', 'd', 'a'], missing: ['b', 'c', 'f'], loaded: [4, 0, 0, 4, 9, 0] });
});

test('if the browser has less space than it reports, the oldest files are dropped', async () => {
  await open(30);
  const seen = await page.evaluate(async () => {
    const { cache, save, names } = window.desk;
    cache.currentTotalLimit = 2 ** 32;
    for (const name of ['a', 'b', 'c', 'd', 'e', 'f']) await save(name, 7);
    // The new file isn't stored, because all others are smaller.
    cache.currentTotalLimit = 2 ** 32;
    await save('large', 29);
    return { names: await names(), limit: cache.currentTotalLimit / 2 ** 20 };
  });
  expect(seen.names.length).toBeGreaterThanOrEqual(2);
  expect(seen.names.at(-1)).toBe('f');
  expect(seen.limit).toBeLessThan(60);
});

test('a cached file without a size and date counts towards the total, and is the first to be dropped', async () => {
  await open(40);
  const seen = await page.evaluate(async () => {
    const { cache, save, names } = window.desk;
    for (const name of ['a', 'half', 'b']) await save(name, 5);
    const { idb } = cache as unknown as { idb: IDBDatabase };
    const transaction = idb.transaction(['SIZE_STORE', 'USE_DATE_STORE'], 'readwrite');
    for (const store of transaction.objectStoreNames) transaction.objectStore(store).delete('half');
    await new Promise((resolve) => {
      transaction.oncomplete = resolve;
    });
    const { total } = await cache.getFetchDatabaseStats();
    // As when the browser needs its memory.
    idb.close();
    await save('c', 7);
    const kept = await names();
    await cache.clear();
    return { total: total / 2 ** 20, kept, left: await names() };
  });
  expect(seen).toEqual({ total: 15, kept: ['a', 'b', 'c'], left: [] });
});
