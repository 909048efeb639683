import type { Page } from 'playwright-core';
import { afterAll, afterEach, beforeAll, expect, test } from 'vitest';
import { WidgetDesk } from './widget-desk.fixture.ts';

let desk: WidgetDesk;
beforeAll(async () => {
  desk = await WidgetDesk.open();
  await desk.signIn('ada@school.example');
});
afterEach(() => desk.clear());
afterAll(() => desk?.close());

const shuffle = (page: Page) => page.getByRole('button', { name: 'Shuffle' });
const settings = (page: Page) => page.getByRole('button', { name: 'Settings', exact: true });
const field = (page: Page, name: string) => page.getByRole('button', { name });

async function openCoins(): Promise<Page> {
  const { page } = await desk.openWidget('coin-counter');
  await settle(page);
  return page;
}

/** Until there are coins to see. */
async function settle(page: Page): Promise<void> {
  // Software draws large scenes slowly.
  await page.setViewportSize({ width: 300, height: 360 });
  await expect.poll(() => shuffle(page).isEnabled(), { timeout: 30_000 }).toBe(true);
  await expect.poll(() => page.locator('.coin-view-hidden').count()).toBe(0);
}

async function choose(page: Page, name: string, option: string): Promise<void> {
  await field(page, name).click();
  await page.getByRole('option', { name: option, exact: true }).click();
}

/** The total and the coins, in cents. */
async function readValues(page: Page) {
  await page.getByRole('button', { name: 'Show coin values' }).click();
  await page.locator('.coin-values-container.visible').waitFor();
  const texts = await page.locator('.coin-values-box').allTextContents();
  const total = (await page.locator('.coin-values-total').textContent())!;
  return { total, cents: inCents(total), coins: texts.map(inCents) };
}

function inCents(text: string): number {
  const number = Number(text.replace(/[^\d.]/g, ''));
  return /[cp]$/.test(text) ? number : Math.round(number * 100);
}

test('a handful of coins adds up, in the money and with the number that the teacher chooses', async () => {
  const page = await openCoins();
  const first = await readValues(page);
  expect(first.coins).toHaveLength(6);
  expect(first.cents).toBe(first.coins.reduce((sum, cents) => sum + cents, 0));

  await settings(page).click();
  await choose(page, 'Number of Coins', '15');
  await choose(page, 'Currency', 'British Pounds');
  await page.getByRole('button', { name: 'Close settings' }).click();
  await expect
    .poll(() => page.locator('#coin-counter-scene-summary').textContent(), { timeout: 30_000 })
    .toMatch(/^The scene shows 15 UK coins\. Current total: £/);
  await settle(page);
  const second = await readValues(page);
  expect(second.coins).toHaveLength(15);
  expect(second.cents).toBe(second.coins.reduce((sum, cents) => sum + cents, 0));

  // Another way to write the same coins needs no new ones.
  await settings(page).click();
  await choose(page, 'Value Format', 'Coin Style');
  await page.getByRole('button', { name: 'Close settings' }).click();
  await expect.poll(() => settings(page).evaluate((button) => button === document.activeElement)).toBe(true);
  expect(inCents((await page.locator('.coin-values-total').textContent())!)).toBe(second.cents);
});

test("a new teacher starts with the money of the language, and nobody's own choice is replaced by it", async () => {
  const openIn = async (user: string, locale: string) => {
    await desk.signIn(user);
    await (await desk.openPeer('coin-counter', 'language')).speak(locale);
    return (await desk.openWidget('coin-counter')).page;
  };
  const currency = (page: Page) => page.locator('.settings-dropdown-value').nth(1).textContent();

  const page = await openIn('ben@school.example', 'en-GB');
  await expect.poll(() => currency(page)).toBe('British Pounds');
  await settle(page);
  await settings(page).click();
  await choose(page, 'Currency', 'Euros');
  const again = await openIn('ben@school.example', 'en-GB');
  await expect.poll(() => currency(again)).toBe('Euros');
  await settle(again);
  expect(await currency(again)).toBe('Euros');
});
