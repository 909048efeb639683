import type { Page } from 'playwright-core';
import { expect, test } from 'vitest';
import { colorAt, draw, PageStage, toolbar } from './page.fixture.ts';

const stage = new PageStage();

const press = (page: Page, name: string) => page.getByRole('button', { name, exact: true }).click();
const tool = (page: Page, name: string) => toolbar(page).getByRole('button', { name, exact: true });

test('a window that gets its size only after the first render shows the board', async () => {
  const prepare = (opening: Page) =>
    opening.addInitScript(() => {
      const { get } = Object.getOwnPropertyDescriptor(window, 'innerWidth')!;
      const innerWidth = () => (document.querySelector('canvas') ? get!.call(window) : 0);
      Object.defineProperty(window, 'innerWidth', { get: innerWidth });
    });
  const page = await stage.open({ prepare });
  await draw(page, [200, 200], [400, 200]);
  await expect.poll(() => colorAt(page, [300, 200])).toBe('#000000');
  await page.context().close();
});

test('a shared screen stays while the header is hidden, and the Pen tool is selected afterwards', async () => {
  const page = await stage.open({
    // A browser without a display has none to share.
    prepare: (page) =>
      page.addInitScript(() => {
        const canvas = document.createElement('canvas');
        canvas.getContext('2d');
        navigator.mediaDevices.getDisplayMedia = async () => canvas.captureStream(5);
      }),
  });
  const screen = page.getByLabel('Shared screen');
  await press(page, 'Share screen');
  await screen.waitFor();
  await press(page, 'Draw side by side');
  await press(page, '2 columns');
  await press(page, 'End drawing side by side');
  expect(await screen.count()).toBe(1);
  await press(page, 'Board');
  await press(page, 'Recording frame');
  await press(page, 'Done');
  await expect.poll(() => tool(page, 'Pen').getAttribute('aria-pressed')).toBe('true');
  await press(page, 'Stop sharing');
  await screen.waitFor({ state: 'detached' });
  await page.context().close();
});

test('clearing all columns keeps drawings outside the window', async () => {
  const page = await stage.open();
  await draw(page, [200, 200], [400, 200]);
  await tool(page, 'Move the board').click();
  await draw(page, [1300, 300], [100, 300]);
  await press(page, 'Draw side by side');
  await press(page, '2 columns');
  await draw(page, [200, 400], [400, 400]);
  await press(page, 'Clear all columns');
  await expect.poll(() => colorAt(page, [300, 400])).toBe('#ffffff');
  await press(page, 'End drawing side by side');
  await tool(page, 'Move the board').click();
  await draw(page, [100, 300], [1300, 300]);
  await expect.poll(() => colorAt(page, [300, 200])).toBe('#000000');
  await page.context().close();
});

test('a drag that leaves the overview map stops at the edge of the slide', async () => {
  const page = await stage.open();
  await draw(page, [100, 150], [300, 150]);
  await press(page, 'Board');
  await press(page, 'Settings');
  await page.getByRole('radiogroup', { name: 'Overview map' }).getByText('Always').click();
  await page.keyboard.press('Escape');
  const map = (await page.getByRole('img', { name: 'Overview map' }).boundingBox())!;
  await draw(page, [map.x + 50, map.y + 50], [10, 10]);
  // The corner of the slide is in the middle of the window.
  await expect.poll(() => colorAt(page, [750 + 200, 400 + 150])).toBe('#000000');
  await page.context().close();
});

test('the overview map shows every line, also those that were drawn while its picture was being made', async () => {
  const page = await stage.open({
    // As on a slow computer.
    prepare: (page) =>
      page.addInitScript(() => {
        const { createImageBitmap } = window;
        window.createImageBitmap = async (...args: unknown[]) => {
          const picture = await createImageBitmap(...(args as [ImageBitmapSource]));
          await new Promise((resolve) => setTimeout(resolve, 700));
          return picture;
        };
      }),
  });
  await press(page, 'Board');
  await press(page, 'Settings');
  await page.getByRole('radiogroup', { name: 'Overview map' }).getByText('Always').click();
  await page.keyboard.press('Escape');
  const map = page.getByRole('img', { name: 'Overview map' }).locator('img');
  await map.waitFor();
  for (let x = 100; x < 1300; x += 20) await draw(page, [x, 200], [x, 220]);
  await draw(page, [100, 600], [0, 600]);
  const isAtEdge = () =>
    map.evaluate((picture: HTMLImageElement) => {
      const { naturalWidth: width, naturalHeight: height } = picture;
      const context = Object.assign(document.createElement('canvas'), { width, height }).getContext('2d')!;
      context.drawImage(picture, 0, 0);
      return context.getImageData(0, 0, 1, height).data.some((value) => value < 200);
    });
  await expect.poll(isAtEdge).toBe(true);
  await page.context().close();
});

test('Escape closes the list of fonts without ending the text', async () => {
  const page = await stage.open();
  const isWriting = () => page.evaluate(() => document.activeElement instanceof HTMLTextAreaElement);
  await tool(page, 'Text').click();
  await page.mouse.click(500, 300);
  await expect.poll(isWriting).toBe(true);
  await page.keyboard.type('Tides');
  const options = page.getByRole('region', { name: 'Text' });
  await options.getByRole('button').first().click();
  const list = options.getByRole('dialog');
  await list.waitFor();
  await page.keyboard.press('Escape');
  await list.waitFor({ state: 'detached' });
  expect(await isWriting()).toBe(true);
  await page.keyboard.press('Escape');
  await expect.poll(isWriting).toBe(false);
  await page.context().close();
});
