import type { Page } from 'playwright-core';
import { expect, test } from 'vitest';
import { PageStage, toolbar } from './page.fixture.ts';

const stage = new PageStage();

const selectTool = (page: Page, tool: string) => toolbar(page).getByRole('button', { name: tool, exact: true }).click();

const press = (page: Page, name: string) => page.getByRole('button', { name, exact: true }).click();

test('each tool keeps its settings after a reload', async () => {
  const choices = [
    ['Pencil', '6B'],
    ['Shapes', 'Ellipse'],
    ['Cut out', 'Knife'],
    ['Pointer', 'Blue arrow'],
  ] as const;
  const page = await stage.open();
  const option = (name: string) => page.getByRole('radio', { name, exact: true });
  for (const [tool, name] of choices) {
    await selectTool(page, tool);
    await option(name).click();
  }
  await selectTool(page, 'Text');
  await press(page, 'Font');
  await press(page, 'OpenDyslexic');
  await press(page, 'Text size');
  await press(page, '64');
  await option('Blue').click();

  await page.reload();
  for (const [tool, name] of choices) {
    await selectTool(page, tool);
    await expect.poll(() => option(name).isChecked(), { message: name }).toBe(true);
  }
  await selectTool(page, 'Text');
  expect(await page.getByRole('region', { name: 'Text' }).innerText()).toMatch(/OpenDyslexic\s+64/);
  expect(await option('Blue').isChecked()).toBe(true);
  await page.context().close();
});
