import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { Browser } from 'playwright-core';
import { afterAll, beforeAll, expect, onTestFinished, test } from 'vitest';
import type { SessionStatus } from '#hub/remotes';
import { createCable } from '../../hub/remotes/cable.fixture.ts';
import { launchBrowser } from '../../tools/test-browser.ts';
import type {} from './page.ts';
import { RunningHub } from './running-hub.ts';

let browser: Browser;

beforeAll(async () => {
  browser = await launchBrowser();
});
afterAll(() => browser.close());

/** A hub in a process of its own, and the page of a widget that may take part in sessions. */
async function openBoard() {
  const folder = mkdtempSync(join(tmpdir(), 'tessaro-hub-'));
  const hub = await RunningHub.start({ folder });
  onTestFinished(async () => {
    await hub.stop();
    rmSync(folder, { recursive: true });
  });
  const [presenter, page] = [await browser.newPage(), await browser.newPage()];
  await presenter.goto(hub.address);
  const id = await presenter.evaluate(async () => {
    await window.hub.presenter.initialize();
    return window.hub.presenter.widgets.addOfType('shared-board');
  });
  await page.goto(`${hub.address}widget?channel=${id}`);
  await page.evaluate(async () => {
    await window.hub.startWidget({ channel: 'board', scope: 'session', persist: false });
  });
  return {
    ask: <Result = SessionStatus>(operation: string, args?: unknown) =>
      page.evaluate(
        ([operation, args]) => window.hub.widget.sdk.messaging.invoke(operation as string, args),
        [operation, args],
      ) as Promise<Result>,
    roll: (dots: number) =>
      page.evaluate((dots) => window.hub.widget.store.updateState(({ rolls }) => void rolls.push(dots)), dots),
    rolls: () => page.evaluate(() => window.hub.widget.store.getState().rolls),
  };
}

test('two hubs on one computer share changes and binary data, and reconnect after an interruption', async () => {
  const [teacher, pupil] = await Promise.all([openBoard(), openBoard()]);
  const hosted = await teacher.ask('remotes.host', { code: 'sesame' });
  const cable = await createCable(hosted.address ?? '');
  const joined = await pupil.ask('remotes.join', { url: cable.url, code: 'sesame' });
  expect(joined).toMatchObject({ mode: 'joined', state: 'connected', sessionId: hosted.sessionId });

  await teacher.roll(1);
  await expect.poll(pupil.rolls).toEqual([1]);
  const received = teacher.ask<number>('test.receive-bytes', joined.selfHubId);
  await pupil.ask('test.send-bytes', { hubId: hosted.selfHubId, count: 65_530 });
  expect(await received).toBe(65_530);

  cable.cut();
  await teacher.roll(2);
  await expect.poll(pupil.rolls).toEqual([1, 2]);
  await pupil.roll(3);
  await expect.poll(teacher.rolls).toEqual([1, 2, 3]);
});
