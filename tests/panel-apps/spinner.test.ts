import type { FrameLocator } from 'playwright-core';
import { afterAll, beforeAll, beforeEach, expect, test } from 'vitest';
import { PanelStage } from './panel.fixture.ts';

let panel: PanelStage;
beforeAll(async () => {
  panel = await PanelStage.open();
});
afterAll(() => panel?.close());
beforeEach(() => panel.unpack());

const listName = (window: FrameLocator) => window.locator('#SpinnerListButton');

async function chooseList(window: FrameLocator, name: string): Promise<void> {
  await listName(window).click();
  await window.locator('.spinnerListRow', { hasText: name }).click();
  await expect.poll(() => listName(window).innerText()).toContain(name);
}

async function createList(id: string, name: string, items: readonly string[]): Promise<void> {
  const window = panel.window('Spinner', id);
  await listName(window).click();
  await window.locator('#spinnerList-createNew-button').click();
  const editor = panel.window('Spinner', `E${id}`);
  await editor.locator('#list-title').fill(name);
  for (const [index, item] of items.entries()) await editor.locator(`#existing-input-${index}`).fill(item);
  await editor.locator('#list-add-save-button').click();
  await expect.poll(() => listName(window).innerText()).toContain(name);
}

test('four windows keep lists of their own, and closing or loading one disturbs no other', async () => {
  const first = await panel.start('Spinner');
  const second = await panel.add('Spinner', '1', '2');
  await chooseList(second, 'Numbers');
  const third = await panel.add('Spinner', '2', '3');
  await expect.poll(() => listName(third).innerText()).toContain('Numbers');
  await chooseList(third, 'Shapes');
  const fourth = await panel.add('Spinner', '1', '4');
  await expect.poll(() => first.locator('#controlbar-add').isDisabled()).toBe(true);

  // The panel loads the page of a window anew, as after a crash.
  await panel.page.frame({ url: /\/2$/ })!.evaluate(() => location.reload());
  await expect.poll(() => listName(second).innerText()).toContain('Numbers');
  await panel.page.frame({ url: /\/1$/ })!.evaluate(() => location.reload());
  await expect.poll(() => listName(first).innerText()).toContain('Continents');
  expect(await listName(third).innerText()).toContain('Shapes');

  await fourth.locator('#controlbar-close').click();
  await expect.poll(() => panel.openWindows('Spinner')).toEqual(['1', '2', '3']);
  await expect.poll(() => first.locator('#controlbar-add').isEnabled()).toBe(true);
  await panel.page.frame({ url: /\/3$/ })!.evaluate(() => location.reload());
  await expect.poll(() => listName(third).innerText()).toContain('Shapes');
});

test('what an editor window changes is on the wheel at once, and there after a restart of the panel', async () => {
  const window = await panel.start('Spinner');
  await window.locator('#controlbar-editSettings').click();
  const editor = panel.window('Spinner', 'E1');
  await editor.getByRole('tab', { name: 'Styles' }).click();
  await editor.getByRole('radio', { name: 'Candies' }).click();
  await expect.poll(() => editor.getByRole('radio', { name: 'Candies' }).getAttribute('aria-checked')).toBe('true');
  await editor.locator('#close-edit-mode').click();
  await expect.poll(() => panel.openWindows('Spinner')).toEqual(['1']);
  await createList('1', 'Class 7b', ['Ada', 'Bo']);
  await expect.poll(() => window.getByText('Ada').count()).toBeGreaterThan(0);
  await window.locator('#controlbar-close').click();
  await expect.poll(() => panel.openWindows('Spinner')).toEqual([]);

  await panel.page.reload();
  const again = await panel.start('Spinner');
  await expect.poll(() => listName(again).innerText()).toContain('Class 7b');
});
