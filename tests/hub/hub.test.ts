import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { Browser, Page } from 'playwright-core';
import { afterAll, afterEach, beforeAll, expect, test } from 'vitest';
import { launchBrowser } from '../../tools/test-browser.ts';
import type {} from './page.ts';
import { RunningHub } from './running-hub.ts';

const folder = mkdtempSync(join(tmpdir(), 'tessaro-hub-'));
let browser: Browser;
let hub: RunningHub | undefined;

beforeAll(async () => {
  browser = await launchBrowser();
});
afterEach(async () => {
  for (const context of browser.contexts()) await context.close();
  await stopHub();
});
afterAll(async () => {
  await browser.close();
  rmSync(folder, { recursive: true });
});

async function startHub(user?: string): Promise<void> {
  hub = await RunningHub.start({ folder, user });
}

async function stopHub(): Promise<void> {
  await hub?.stop();
  hub = undefined;
}

async function openPage(path = ''): Promise<Page> {
  const page = await browser.newPage();
  await page.goto(hub!.address + path);
  return page;
}

/** Runs the widget's script, and returns its state afterwards. */
function startWidget(page: Page) {
  return page.evaluate(async () => {
    const { sdk, store } = await window.hub.startWidget();
    return { meta: sdk.meta.get(), state: store.getState() };
  });
}

/** Opens a widget as the launcher does; its page is open and has not said anything yet. */
async function openWidget(presenter: Page): Promise<{ page: Page; id: string }> {
  const id = await presenter.evaluate(() => window.hub.presenter.widgets.addOfType('dice'));
  return { page: await openPage(`widget?channel=${id}`), id };
}

async function openPresenter(): Promise<Page> {
  const presenter = await openPage();
  await presenter.evaluate(() => window.hub.presenter.initialize());
  return presenter;
}

test('widgets can call the hub, exchange messages and reconnect after a reload', async () => {
  await startHub();
  const presenter = await openPresenter();
  const [one, other] = [await openWidget(presenter), await openWidget(presenter)];
  const ids = () => presenter.evaluate(() => window.hub.presenter.widgets.getAll().map((widget) => widget.instanceId));
  expect(await ids()).toEqual([one.id, other.id]);
  for (const { page, id } of [one, other]) expect(await page.evaluate(() => window.hub.client.initialize())).toBe(id);
  expect(await one.page.evaluate(() => window.hub.client.invokeHub('test.echo', { dots: 6 }))).toEqual({ dots: 6 });

  const heard = other.page.evaluate(
    () => new Promise((resolve) => window.hub.client.subscribe('table', ({ data }) => resolve(data))),
  );
  await other.page.evaluate(() => window.hub.client.pingHub());
  await one.page.evaluate(() => window.hub.client.publish('table', 'table.knocked', { times: 2 }));
  expect(await heard).toEqual({ times: 2 });

  await other.page.reload();
  expect(await other.page.evaluate(() => window.hub.client.initialize())).toBe(other.id);
  expect(await other.page.evaluate(() => window.hub.client.invokeHub('test.echo', 'again'))).toBe('again');
  await presenter.reload();
  await presenter.evaluate(() => window.hub.presenter.initialize());
  expect(await ids()).toEqual([one.id, other.id]);
});

test('a token connects only the page of its own channel, also repeatedly', async () => {
  await startHub();
  const presenter = await openPresenter();
  const [one, other] = [await openWidget(presenter), await openWidget(presenter)];
  const requestToken = (page: Page) => page.evaluate(() => window.hub.requestToken());
  const present = (token: string, page = one.page) => page.evaluate((token) => window.hub.presentToken(token), token);
  const token = await requestToken(one.page);
  expect(await present(token)).toBe('qvn.v1.handshakeResponse');
  expect(await present(token)).toBe('qvn.v1.handshakeResponse');

  const [header, payload = '', signature] = token.split('.');
  const claims = JSON.parse(Buffer.from(payload, 'base64url').toString());
  const forge = (change: object) =>
    [header, Buffer.from(JSON.stringify({ ...claims, ...change })).toString('base64url'), signature].join('.');
  expect(await present(forge({ capabilities: ['presenter'] }))).toBe('token-invalid');
  expect(await present(forge({ exp: 1 }))).toBe('token-expired');
  expect(await present(await requestToken(other.page))).toBe('token-invalid');

  const stranger = await openPage(`widget?channel=${one.id}&page=stranger`);
  expect(await requestToken(stranger)).toBe('binding-mismatch');
  expect(await present(token, stranger)).toBe('binding-mismatch');
});

test("each user's settings survive a restart of the hub", async () => {
  const settingsOf = async (user: string, numberOfDice?: number) => {
    await startHub(user);
    const { page } = await openWidget(await openPresenter());
    const settings = await startWidget(page);
    if (numberOfDice)
      await page.evaluate((numberOfDice) => window.hub.widget.store.setState({ numberOfDice }), numberOfDice);
    // The hub answers a ping only after it has handled the change.
    await page.evaluate(() => window.hub.widget.sdk.messaging.ping());
    await stopHub();
    return settings.state.numberOfDice;
  };
  expect(await settingsOf('anna@school.example', 3)).toBe(2);
  expect(await settingsOf('ben@school.example', 5)).toBe(2);
  expect(await settingsOf('anna@school.example')).toBe(3);
  expect(await settingsOf('ben@school.example')).toBe(5);
});

test('widgets share their settings and move their windows, and keep both after a reload', async () => {
  await startHub();
  const presenter = await openPresenter();
  const [one, other] = [await openWidget(presenter), await openWidget(presenter)];
  for (const { page, id } of [one, other]) {
    expect(await startWidget(page)).toMatchObject({
      meta: { initialized: true, instanceId: id, readiness: 'ready', showSplash: false },
      state: { numberOfDice: 2, rolls: [] },
    });
  }
  await one.page.evaluate(() =>
    window.hub.widget.store.updateState((draft) => {
      draft.rolls.push(6);
    }),
  );
  await other.page.waitForFunction(() => window.hub.widget.store.getState().rolls.length === 1);

  // Both pages change the store at the same time. The hub decides which change stays, and both pages end up with the same.
  const change = async (first: number) => {
    for (let n = first; n < 200; n += 2) {
      window.hub.widget.store.setState({ numberOfDice: n });
      await null;
    }
    await window.hub.widget.sdk.messaging.ping();
  };
  await Promise.all([one.page.evaluate(change, 0), other.page.evaluate(change, 1)]);
  const numbers = () =>
    Promise.all([one, other].map(({ page }) => page.evaluate(() => window.hub.widget.store.getState().numberOfDice)));
  await expect.poll(async () => new Set(await numbers()).size).toBe(1);
  const [numberOfDice] = await numbers();
  await one.page.evaluate(() => window.hub.widget.windows.requestMove({ x: 30, y: 40 }));
  await presenter.waitForFunction(() => window.hub.presenter.widgets.getAll()[0]?.position?.y === 40);

  await one.page.reload();
  expect(await startWidget(one.page)).toMatchObject({
    meta: { instanceId: one.id, position: { x: 30, y: 40 } },
    state: { numberOfDice, rolls: [6] },
  });
});
