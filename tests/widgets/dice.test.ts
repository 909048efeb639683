import type { Page } from 'playwright-core';
import { afterAll, afterEach, beforeAll, expect, test } from 'vitest';
import { press, WidgetDesk } from './widget-desk.fixture.ts';

let desk: WidgetDesk;
beforeAll(async () => {
  desk = await WidgetDesk.open();
  await desk.signIn('ada@school.example');
});
afterEach(() => desk.clear());
afterAll(() => desk?.close());

async function openDice() {
  const hands = await desk.openWidget('dice');
  // Software draws large scenes slowly.
  await hands.page.setViewportSize({ width: 300, height: 360 });
  await settle(hands.page);
  return hands;
}

const roll = (page: Page) => page.getByRole('button', { name: 'Roll', exact: true });

/** Until the dice of the running throw lie still. Those that lay there when the page opened count too. */
async function settle(page: Page): Promise<void> {
  await expect.poll(() => page.locator('.canvas-wrapper.dice-view-hidden').count(), { timeout: 30_000 }).toBe(0);
  await expect.poll(() => roll(page).isEnabled(), { timeout: 30_000 }).toBe(true);
}

/** The sum and the dice, as the teacher shows them to the class. */
async function readResults(page: Page) {
  await page.getByRole('button', { name: 'Show results' }).click();
  const panel = page.locator('.results-container.visible');
  const boxes = panel.locator('.results-box');
  await panel.waitFor();
  return {
    total: Number(await panel.locator('.total-number').textContent()),
    values: (await boxes.allTextContents()).map(Number),
    borders: await boxes.evaluateAll((all) => all.map((box) => getComputedStyle(box).borderTopWidth)),
  };
}

const countField = (page: Page) => page.getByRole('button', { name: 'Number of Dice' });

test('dice are thrown by button and key, and their sum is hidden until it is asked for', async () => {
  const hands = await openDice();
  const { page } = hands;
  const { total, values } = await readResults(page);
  expect(values).toHaveLength(2);
  expect(values.every((value) => value >= 1 && value <= 6)).toBe(true);
  expect(total).toBe(values[0]! + values[1]!);

  // While the results have the focus, Enter is theirs.
  await press(hands, 'Enter', 'keyboard');
  expect(await roll(page).isEnabled()).toBe(true);
  await roll(page).click();
  expect(await roll(page).isDisabled()).toBe(true);
  await settle(page);
  expect(await page.locator('.results-container').count()).toBe(0);

  await page.evaluate(() => (document.activeElement as HTMLElement | null)?.blur());
  await press(hands, 'Enter', 'remote control');
  await expect.poll(() => roll(page).isDisabled()).toBe(true);
});

test('a setting shows at once in every panel, is on the table at the next throw, and is found again by its teacher', async () => {
  const [one, other] = [await openDice(), await openDice()];
  await other.page.getByRole('button', { name: 'Settings' }).click();

  // By keyboard alone.
  const { keyboard } = one.page;
  await one.page.getByRole('button', { name: 'Settings' }).focus();
  for (const key of ['Enter', 'Tab', 'Enter']) await keyboard.press(key);
  await one.page.locator('[role=option]:focus').waitFor();
  for (const key of ['End', 'Enter']) await keyboard.press(key);
  await expect.poll(() => countField(other.page).textContent()).toBe('8 Dice');
  await one.page.getByRole('button', { name: 'Dice Color' }).click();
  await one.page.getByRole('option', { name: 'Color' }).click();
  await keyboard.press('Escape');
  await expect.poll(() => roll(one.page).isDisabled()).toBe(true);
  await settle(one.page);
  const { total, values, borders } = await readResults(one.page);
  expect(values).toHaveLength(8);
  expect(values).toEqual(values.toSorted());
  expect(total).toBe(values.reduce((sum, value) => sum + value, 0));
  expect(new Set(borders)).toEqual(new Set(['3px']));

  await desk.signIn('ben@school.example');
  expect(await settingsRead((await desk.openWidget('dice')).page)).toEqual(['2 Dice', 'White']);
  await desk.signIn('ada@school.example');
  expect(await settingsRead((await desk.openWidget('dice')).page)).toEqual(['8 Dice', 'Color']);
});

/** What the closed panel will show, once the hub has told the page what it keeps. */
async function settingsRead(page: Page): Promise<string[]> {
  await page.waitForEvent('console', (message) => message.text().endsWith('WidgetSDK initialized'));
  return page.locator('.settings-dropdown-value').allTextContents();
}

test('in Arabic the page runs from right to left', async () => {
  const peer = await desk.openPeer('dice', 'language');
  await peer.speak('ar');
  const { page } = await desk.openWidget('dice');
  await expect.poll(() => page.getByRole('button', { name: 'رمي' }).count()).toBe(1);
  expect(await page.locator('main').getAttribute('dir')).toBe('rtl');
  await peer.speak('en');
  await roll(page).waitFor();
});
