/*
 * Restarts the browser's graphics process under a covering widget and checks that its cover is
 * drawn again. Small screenshots are compared as text: one with the canvas hidden, one with it
 * visible, and later ones that must equal the second.
 */
import type { Page } from 'playwright-core';
import { afterAll, afterEach, beforeAll, expect, test } from 'vitest';
import { WidgetDesk } from './widget-desk.fixture.ts';

let desk: WidgetDesk;
beforeAll(async () => {
  // Chromium draws with SwiftShader here, in software, so no graphics card is needed.
  desk = await WidgetDesk.open('--ignore-gpu-blocklist', '--use-angle=swiftshader', '--enable-unsafe-swiftshader');
  await desk.signIn('ada@school.example');
});
afterEach(() => desk.clear());
afterAll(() => desk?.close());

/** A corner of the screen that only the cover reaches, as the class sees it. */
async function corner(page: Page): Promise<string> {
  return (await page.screenshot({ clip: { x: 20, y: 20, width: 8, height: 8 } })).toString('base64');
}

test.each(['revealer', 'spotlight'])(
  '%s covers the screen again after the graphics process has restarted',
  async (type) => {
    const { page } = await desk.openWidget(type);
    const canvas = page.locator('canvas').first();
    await canvas.waitFor();
    const show = (visibility: string) =>
      canvas.evaluate((element, visibility) => {
        // Red lies behind the canvas, so a missing cover changes the screenshot.
        document.documentElement.style.background = '#ff0000';
        element.style.visibility = visibility;
      }, visibility);
    await show('hidden');
    const open = await corner(page);
    await show('visible');
    await expect.poll(() => corner(page)).not.toBe(open);
    const covered = await corner(page);

    // The promise isn't awaited yet: the listener has to be in place before the restart, or the
    // event could be missed.
    const restored = canvas.evaluate(
      (element) => new Promise((resolve) => element.addEventListener('contextrestored', resolve, { once: true })),
    );
    await desk.restartGraphics();
    await restored;
    await expect.poll(() => corner(page)).toBe(covered);
  },
);
