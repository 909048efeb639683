import type { Page } from 'playwright-core';
import { expect, test } from 'vitest';
import { findBarriers } from '../accessibility.fixture.ts';
import { CloudStage } from '../cloud.fixture.ts';
import { openSpinner } from './web-apps.fixture.ts';

const stage = new CloudStage();
const focused = (page: Page) => page.evaluate(() => document.activeElement?.id);

async function press(page: Page, ...keys: string[]): Promise<void> {
  for (const key of keys) await page.keyboard.press(key);
}

test('Tab moves the focus through the Spinner and back to the beginning of the page', async () => {
  const context = await stage.browser.newContext();
  const page = await openSpinner(context, stage.cloud, stage.cloud.users[0]!);
  await page.locator('#tavlo-skip-to-main').focus();
  await press(page, 'Enter');
  expect(await focused(page)).toBe('SpinnerListButton');
  await press(page, 'Tab', 'Tab');
  expect(await focused(page)).toBe('settings-drawer-icon');

  await press(page, 'Enter');
  await page.locator('#edit-settings-screen').waitFor();
  await expect.poll(() => focused(page)).toBe('close-edit-mode');
  await press(page, 'Shift+Tab');
  expect(await focused(page)).toBe('no-repeat');
  expect(await findBarriers(page)).toEqual([]);
  await press(page, 'Tab', 'Escape');
  await page.locator('#edit-settings-screen').waitFor({ state: 'detached' });
  await expect.poll(() => focused(page)).toBe('settings-drawer-icon');
  await press(page, 'Tab');
  expect(await focused(page)).toBe('tavlo-skip-to-main');
  await context.close();
});

test('the arrow keys work in a menu of the header while the settings are open', async () => {
  const context = await stage.browser.newContext();
  const page = await openSpinner(context, stage.cloud, stage.cloud.users[0]!);
  await page.locator('#settings-drawer-icon').click();
  await page.getByRole('button', { name: 'Brookfield School' }).focus();
  await press(page, 'Enter');
  const menu = page.locator('#org-menu');
  await menu.waitFor();
  await press(page, 'ArrowDown', 'ArrowDown');
  expect(await menu.evaluate((open) => open.contains(document.activeElement))).toBe(true);
  await context.close();
});

test('a new tab shows the wheel without a drawer, and the same list as the first tab', async () => {
  const context = await stage.browser.newContext();
  const page = await openSpinner(context, stage.cloud, stage.cloud.users[0]!);
  await page.locator('#SpinnerListButton').click();
  const [lists, bar] = await Promise.all(
    ['#spinnerList-popover', '.control-bar'].map((part) => page.locator(part).boundingBox()),
  );
  expect(lists!.y + lists!.height, 'the lists stand clear of the bar').toBeLessThan(bar!.y);
  await page.getByRole('button', { name: 'Shapes', exact: true }).click();
  await page.locator('#settings-drawer-icon').click();
  const [tab] = await Promise.all([context.waitForEvent('page'), page.locator('#add-pwa-icon').click()]);
  await tab.getByText('Circle').waitFor();
  expect(await tab.locator('.edit-drawer').count()).toBe(0);
  // The same goes for one that she opens while she is making a list.
  await page.bringToFront();
  await page.locator('#SpinnerListButton').click();
  await page.locator('#spinnerList-createNew-button').click();
  await page.locator('#list-title').fill('Class 4b');
  const another = await context.newPage();
  await another.goto(stage.cloud.webApps.spinner);
  await another.getByText('Circle').waitFor();
  expect(await another.locator('.edit-drawer').count()).toBe(0);
  await context.close();
});
