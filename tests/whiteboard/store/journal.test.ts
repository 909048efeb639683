import { join } from 'node:path';
import { expect, onTestFinished, test } from 'vitest';
import { startCloud } from '#platform/cloud';
import { bundleScript } from '../../bundle-script.ts';
import { openBrowser } from '../../suite.fixture.ts';

async function openPage() {
  const [cloud, browser] = await Promise.all([startCloud(), openBrowser()]);
  onTestFinished(async () => {
    await browser.close();
    await cloud.stop();
  });
  const page = await browser.newPage();
  await page.goto(new URL('/visitor', cloud.settings.stages!.ohdev!.ZT_DRIVE_REDIRECT_URL).href);
  await page.addScriptTag({ content: await bundleScript(join(import.meta.dirname, 'page.ts')), type: 'module' });
  await page.waitForFunction(() => 'parts' in window);
  return page;
}

test('the page can respond while it stores the thousands of steps of a class, and all are there', async () => {
  const page = await openPage();
  const { times, moments } = await page.evaluate(async () => {
    const journal = new window.parts.Journal('ada');
    const board = { id: 'lesson', name: '', version: {}, changedAt: 1, isEmpty: false, files: [] };
    const steps = Array.from({ length: 30_000 }, (_, time) => ({ time, author: 'ben', changes: [] }));
    const { put } = IDBObjectStore.prototype;
    let stored = 0;
    IDBObjectStore.prototype.put = function (this: IDBObjectStore, ...values) {
      stored += 1;
      return put.apply(this, values);
    };
    // How much is stored whenever the page can do something else.
    const moments = new Set<number>();
    const timer = setInterval(() => moments.add(stored));
    await journal.putSnapshot(board, { file: new Blob(), time: 0, steps });
    clearInterval(timer);
    const { steps: kept } = await journal.content('lesson');
    return { times: kept.map(({ time }) => time), moments: moments.size };
  });
  expect(times).toEqual(Array.from({ length: 30_000 }, (_, time) => time));
  expect(moments).toBeGreaterThan(5);
});

test('a board that was shared twice knows the last room, which may have files that it lacks', async () => {
  const page = await openPage();
  const code = await page.evaluate(async () => {
    const journal = new window.parts.Journal('ada');
    const [first, second] = ['FIRST', 'SECOND'].map((code) => ({ code, pass: '' }));
    const board = { id: 'lesson', name: '', version: {}, changedAt: 1, isEmpty: false, files: [], formerRoom: first! };
    await journal.putSnapshot(board, { file: new Blob(), time: 0 });
    await journal.change('lesson', { formerRoom: second! });
    // The page that shows the board has read it before.
    await journal.describe({ ...board, changedAt: 2 });
    return (await journal.board('lesson'))?.formerRoom?.code;
  });
  expect(code).toBe('SECOND');
});
