/*
 * Drives the coin widget in one desk shared by the tests and checks its coins, its picture and its
 * settings. The tests with a scene first let it come to rest, since values and brightness mean
 * nothing while coins are still moving or hidden. Amounts are read as text and turned into whole
 * cents or pence, so that totals can be compared exactly. The last test needs no scene and follows
 * the settings through a peer on their channel.
 */
import type { Page } from 'playwright-core';
import { afterAll, afterEach, beforeAll, expect, test } from 'vitest';
import { hear } from '../accessibility.fixture.ts';
import { WidgetDesk } from './widget-desk.fixture.ts';

let desk: WidgetDesk;
beforeAll(async () => {
  desk = await WidgetDesk.open();
  await desk.signIn('ada@school.example');
});
afterEach(() => desk.clear());
// If opening the desk fails, the variable stays undefined, and the question mark keeps a second
// error from covering the first.
afterAll(() => desk?.close());

/** Software draws the coins, and a busy machine draws them slowly. */
const TIMEOUT = { timeout: 90_000 };

const settings = (page: Page) => page.getByRole('button', { name: 'Settings', exact: true });

async function settle(page: Page): Promise<void> {
  // Both conditions have to hold: the button can be used again, and no view of the coins is still
  // hidden.
  await expect.poll(() => page.getByRole('button', { name: 'Shuffle' }).isEnabled(), TIMEOUT).toBe(true);
  await expect.poll(() => page.locator('.coin-view-hidden').count(), TIMEOUT).toBe(0);
}

async function choose(page: Page, name: string, option: string): Promise<void> {
  await page.getByRole('button', { name }).click();
  await page.getByRole('option', { name: option, exact: true }).click();
}

/** The total and the coins, in cents or pence. */
async function readValues(page: Page) {
  await page.getByRole('button', { name: 'Show coin values' }).click();
  await page.locator('.coin-values-container.visible').waitFor();
  const total = inCents((await page.locator('.coin-values-total').textContent())!);
  return { total, coins: (await page.locator('.coin-values-box').allTextContents()).map(inCents) };
}

function inCents(text: string): number {
  // "50p" ends in a coin sign and stays 50, while "£1.15" has none and is multiplied. Rounding is
  // needed because 1.15 * 100 gives 114.99999999999999 in floating point, which would differ from
  // the sum of the coins.
  const number = Number(text.replace(/[^\d.]/g, ''));
  return /[cp]$/.test(text) ? number : Math.round(number * 100);
}

const sum = (values: readonly number[]) => values.reduce((total, value) => total + value, 0);

test('the coins have the chosen currency and number, and their total is correct', async () => {
  const { page } = await desk.openWidget('coin-counter');
  await page.setViewportSize({ width: 300, height: 360 });
  await settle(page);
  const first = await readValues(page);
  expect(first.coins).toHaveLength(6);
  expect(first.total).toBe(sum(first.coins));

  // The listening starts before the key press and is awaited after it, so that a short
  // announcement can't slip by in between.
  const said = hear(page, 'The coin scene is animating', '[role="status"]');
  await page.getByRole('button', { name: 'Shuffle' }).press('Enter');
  await said;
  await settle(page);

  await settings(page).click();
  await choose(page, 'Number of Coins', '15');
  await choose(page, 'Currency', 'British Pounds');
  await page.getByRole('button', { name: 'Close settings' }).click();
  const summary = page.locator('#coin-counter-scene-summary');
  // The summary is awaited before settle, which could otherwise pass at once on the old coins,
  // still at rest.
  await expect.poll(() => summary.textContent(), TIMEOUT).toMatch(/^The scene shows 15 UK coins\. Current total: £/);
  await settle(page);
  const second = await readValues(page);
  expect(second.coins).toHaveLength(15);
  expect(second.total).toBe(sum(second.coins));

  // Another way to write the same coins needs no new ones.
  await settings(page).click();
  // The total is read again without a new throw. Both ways of writing it come down to pence in
  // inCents, so the numbers must be equal.
  await choose(page, 'Value Format', 'Coin Style');
  await page.getByRole('button', { name: 'Close settings' }).click();
  await expect.poll(() => settings(page).evaluate((button) => button === document.activeElement)).toBe(true);
  expect(inCents((await page.locator('.coin-values-total').textContent())!)).toBe(second.total);
}, 240_000);

test('the coins are as bright as before after a reset of the graphics card', async () => {
  const { page } = await desk.openWidget('coin-counter');
  await page.setViewportSize({ width: 300, height: 360 });
  await settle(page);
  const canvas = page.locator('canvas');
  const brightest = async () => {
    const picture = `data:image/png;base64,${(await canvas.screenshot()).toString('base64')}`;
    return page.evaluate(async (picture) => {
      const image = await createImageBitmap(await (await fetch(picture)).blob());
      const context = new OffscreenCanvas(image.width, image.height).getContext('2d')!;
      context.drawImage(image, 0, 0);
      // The data holds four bytes for each pixel, and the second is green. A typed array sorts by
      // number, so of 1000 pixels the entry 980 is taken, with 19 at or above it.
      const { data } = context.getImageData(0, 0, image.width, image.height);
      // The hundredth part that is brightest: a glint alone says nothing.
      const greens = data.filter((_, index) => index % 4 === 1).sort();
      return greens[Math.floor(0.98 * greens.length)]!;
    }, picture);
  };
  let before = 0;
  // The poll keeps its last reading in before, which is the one that passed the limit. If that is
  // 150, the picture after the reset has to exceed 120.
  await expect.poll(async () => (before = await brightest()), TIMEOUT).toBeGreaterThan(120);
  await canvas.evaluate(async (canvas: HTMLCanvasElement) => {
    // A canvas keeps its one context, so asking for the same kind again returns the one the widget
    // draws with.
    const card = canvas.getContext('webgl2')!.getExtension('WEBGL_lose_context')!;
    const restored = new Promise((resolve) => canvas.addEventListener('webglcontextrestored', resolve));
    // A context can be restored only after the event of its loss has been handled. The timeout
    // lets the other listeners finish first.
    canvas.addEventListener('webglcontextlost', () => setTimeout(() => card.restoreContext()));
    card.loseContext();
    await restored;
  });
  // The poll below ends at the first picture that is bright enough. Without the pause, that could
  // be one still on the screen from before the loss.
  await page.waitForTimeout(500);
  await expect.poll(brightest, TIMEOUT).toBeGreaterThan(0.8 * before);
}, 240_000);

test("a new teacher gets the currency of her language, and a chosen currency isn't replaced by it", async () => {
  type Settings = { currency?: string };
  const openFor = async (user: string) => {
    await desk.signIn(user);
    const peer = await desk.openPeer<Settings>('coin-counter', 'widget-settings:coin-counter', { persist: true });
    await peer.speak('en-GB');
    return peer;
  };
  // No currency is told here: the widget itself has to derive "uk" from en-GB and share it with
  // the peer.
  const ben = await openFor('ben@school.example');
  await desk.openWithoutScene('coin-counter');
  await expect.poll(() => ben.state()).toMatchObject({ currency: 'uk' });
  await ben.tell({ currency: 'euro' });

  // The same teacher comes back with the same language, which would again suggest pounds. Both the
  // page and the shared state must still have the euro.
  const later = await openFor('ben@school.example');
  const page = await desk.openWithoutScene('coin-counter');
  // The currency is the second dropdown of the panel, hence index 1.
  await expect.poll(() => page.locator('.settings-dropdown-value').nth(1).textContent()).toBe('Euros');
  expect(await later.state()).toMatchObject({ currency: 'euro' });
});
