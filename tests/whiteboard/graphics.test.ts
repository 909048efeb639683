import type { Page } from 'playwright-core';
import { expect, test } from 'vitest';
import { colorAt, draw, PageStage } from './page.fixture.ts';

const stage = new PageStage('--ignore-gpu-blocklist', '--use-angle=swiftshader', '--enable-unsafe-swiftshader');

/** Restarts the browser's graphics process, as a driver or a waking notebook does. */
async function restartGraphics(page: Page): Promise<void> {
  const restored = page.evaluate(
    () =>
      new Promise((resolve) => {
        document.querySelector('canvas')!.addEventListener('contextrestored', resolve, { once: true });
      }),
  );
  const protocol = await stage.browser.newBrowserCDPSession();
  await protocol.send('Browser.crashGpuProcess');
  await restored;
}

test('the board is shown in full again after the graphics process has restarted', async () => {
  const page = await stage.open();
  await draw(page, [300, 300], [500, 300]);
  const picture = Buffer.from(
    '<svg xmlns="http://www.w3.org/2000/svg" width="400" height="300"><rect width="400" height="300" fill="#cb2a2a"/></svg>',
  );
  const [chooser] = await Promise.all([
    page.waitForEvent('filechooser'),
    page
      .getByRole('button', { name: 'Add', exact: true })
      .click()
      .then(() => page.getByRole('button', { name: 'Picture or document' }).click()),
  ]);
  await chooser.setFiles({ name: 'red.svg', mimeType: 'image/svg+xml', buffer: picture });
  await expect.poll(() => colorAt(page, [750, 400])).toBe('#cb2a2a');
  await restartGraphics(page);
  await expect.poll(() => colorAt(page, [400, 300])).toBe('#000000');
  await expect.poll(() => colorAt(page, [750, 400])).toBe('#cb2a2a');
  await page.context().close();
});
