import { join } from 'node:path';
import type { Browser, BrowserContextOptions, Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { type Cloud, startCloud } from '#platform/cloud';
import { bundleScript } from '../../bundle-script.ts';
import { openBrowser } from '../../suite.fixture.ts';

let cloud: Cloud;
let browser: Browser;
let script: string;

beforeAll(async () => {
  cloud = await startCloud();
  browser = await openBrowser();
  script = await bundleScript(join(import.meta.dirname, 'page.ts'));
});
afterAll(async () => {
  await browser?.close();
  await cloud?.stop();
});

/** A page at the whiteboard's own address, where a teacher is signed in, with her folder in `window.folder`. */
async function openPage(options: BrowserContextOptions = {}, prepare?: (page: Page) => Promise<unknown>) {
  const page = await (await browser.newContext(options)).newPage();
  await prepare?.(page);
  const { ZT_OAUTH_REDIRECT_URL } = cloud.settings.stages!.ohdev!;
  await page.goto(await cloud.signIn(ZT_OAUTH_REDIRECT_URL!, cloud.users[0]!));
  await page.goto(new URL('/visitor', page.url()).href);
  await page.addScriptTag({ content: script, type: 'module' });
  await page.waitForFunction(() => 'parts' in window);
  await page.evaluate(async () => {
    const sdk = new window.parts.WhiteboardSDK();
    await sdk.initialize();
    Object.assign(window, { sdk, folder: await window.parts.openCloudFolder(sdk, async () => {}) });
  });
  return page;
}

function asked(path: string): number {
  return cloud.requests(path).length;
}

test('files with special characters in their names can be uploaded, listed and downloaded', async () => {
  const page = await openPage();
  const seen = await page.evaluate(async () => {
    const { folder } = window;
    const progress: number[] = [];
    const bytes = new Uint8Array(5_000_000).map((_, at) => at % 251);
    const names = ['Größe & Maß+1 (100%).zenthra', 'zwei/drei?#é.bin', "it's *here*!"];
    for (const name of names)
      await folder.upload(name, new Blob([bytes], { type: 'video/mp4' }), (percent) => progress.push(percent));
    const isSame = async (name: string) => {
      const downloaded = await folder.download(name, (percent) => progress.push(percent));
      const back = new Uint8Array(await downloaded.arrayBuffer());
      return back.length === bytes.length && back.every((byte, at) => byte === bytes[at]);
    };
    return {
      progress,
      same: await Promise.all(names.map(isSame)),
      isListed: (await folder.list()).join() === names.sort().join(),
    };
  });
  expect(seen).toMatchObject({ same: [true, true, true], isListed: true });
  expect(seen.progress).toContain(100);
  expect(seen.progress.every((percent) => Number.isInteger(percent) && percent >= 0 && percent <= 100)).toBe(true);
});

test('a folder with more files than fit on one page of the list is listed in full', async () => {
  const page = await openPage();
  const count = await page.evaluate(async () => {
    const names = Array.from({ length: 1005 }, (_, at) => `many/${at}`);
    const empty = new Blob();
    const upload = async () => {
      for (let name = names.pop(); name; name = names.pop()) await window.folder.upload(name, empty);
    };
    await Promise.all(Array.from({ length: 20 }, upload));
    return (await window.folder.list()).filter((name) => name.startsWith('many/')).length;
  });
  expect(count).toBe(1005);
});

test('storage keys are renewed before they expire, even if the page’s clock is years ahead', async () => {
  const page = await openPage({}, (opened) => opened.clock.install({ time: new Date('2041-05-06T07:08:09Z') }));
  const upload = () => page.evaluate(() => window.folder.upload('a', new Blob(['x'])));
  const before = asked('/storage-access');
  await upload();
  await upload();
  expect(asked('/storage-access')).toBe(before + 1);
  const { storageKeys } = cloud.lifetimes;
  cloud.lifetimes.storageKeys = 60;
  await page.evaluate(() => window.folder.list());
  await upload();
  cloud.lifetimes.storageKeys = storageKeys;
  expect(asked('/storage-access')).toBe(before + 3);
});

test('failed requests to the cloud storage are repeated, and logged without addresses', async () => {
  const page = await openPage();
  const said: string[] = [];
  page.on('console', (message) => message.text().startsWith('[S3]') && said.push(message.text()));
  const outcome = (act: 'list' | 'upload' | 'download') =>
    page.evaluate(async (name) => {
      try {
        await window.folder[name]('fails', new Blob(['x']) as never);
        return 'done';
      } catch (error) {
        return String(error);
      }
    }, act);
  const path = '/whiteboards-*';
  cloud.fail({ answer: 503, path, times: 3 });
  expect(await outcome('list')).toBe('done');
  cloud.fail({ answer: 503, path, times: 4 });
  expect(await outcome('list')).toContain('(8)');
  // The browser itself tries once more.
  const heal = cloud.fail({ answer: 'hang-up', path });
  expect(await outcome('upload')).toContain('(9)');
  heal();
  cloud.fail({ answer: 204, path, times: 1 });
  expect(await outcome('upload')).toContain('(9)');
  expect(await outcome('download')).toContain('(10)');
  // A school's proxy may answer with a page of its own.
  cloud.fail({ answer: 200, path, times: 1 });
  expect(await outcome('upload')).toContain('(9)');
  expect(said.join('\n')).toMatch(
    /getObjects: Error fetching S3 objects, will retry:.*uploadEmsc: ERROR! HTTP status: 204/s,
  );
  expect(said.join('\n')).not.toMatch(/https?:|X-Amz/);
});

test('a cloud folder can be used only by its signed-in teacher, and guests have none', async () => {
  const page = await openPage();
  const outcome = () => page.evaluate(() => window.folder.upload('a', new Blob()).catch((error) => error.name));
  const reopen = () =>
    page.evaluate(async () => (await window.parts.openCloudFolder(window.sdk, async () => {}))?.owner);
  expect(await reopen()).toBe(`${cloud.users[0]!.id}/`);
  const { ZT_OAUTH_REDIRECT_URL } = cloud.settings.stages!.ohdev!;
  const other = await page.context().newPage();
  await other.goto(await cloud.signIn(ZT_OAUTH_REDIRECT_URL!, cloud.users[1]!));
  expect(await outcome()).toBe('NotSignedInError');
  await page.context().clearCookies();
  expect(await outcome()).toBe('NotSignedInError');
  expect(await reopen()).toBeUndefined();
  await page.context().setOffline(true);
  await expect(reopen()).rejects.toThrow('Failed to fetch');
});

test('without a configured address, the standard storage address of the region is used', async () => {
  const page = await openPage();
  const addresses: string[] = [];
  await page.route('https://*.amazonaws.com/**', (route) => {
    addresses.push(route.request().url().split('?')[0]!);
    return route.fulfill({ headers: { 'access-control-allow-origin': '*' }, body: '<ListBucketResult/>' });
  });
  await page.evaluate(async () => {
    window.sdk.cloudStorageAddress = undefined;
    return window.folder.list();
  });
  expect(addresses).toEqual(['https://whiteboards-us-east-2.s3.us-east-2.amazonaws.com/']);
});
