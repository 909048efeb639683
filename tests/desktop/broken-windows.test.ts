import { expect, test } from 'vitest';
import { DesktopStage, launch } from './lesson.fixture.ts';

const stage = new DesktopStage();

test("a transparent window whose page crashes or hangs doesn't block clicks, and can be opened again", async () => {
  const desktop = await stage.startDesktop();
  const menu = await stage.signInOn(desktop);
  for (const [tool, address] of [
    ['AppAnnotate', '#/annotate'],
    ['apps-menu-AppRevealer', '/widgets/revealer/'],
  ] as const) {
    const find = () => desktop.window(address);
    await launch(desktop, menu, tool);
    await expect.poll(async () => (await find()).isVisible).toBe(true);
    await (await desktop.page(address)).locator('#button-pen, canvas').first().waitFor();
    const { id } = await find();
    await desktop.do('hang', id, true);
    expect((await find()).clicks).toBe('through');
    await desktop.do('hang', id, false);
    expect((await find()).clicks).toBe('taken');
    await desktop.do('crash', id);
    await expect.poll(async () => (await find()).isVisible).toBe(false);
    await launch(desktop, menu, tool);
    await expect.poll(async () => (await find()).isVisible).toBe(true);
  }

  // The bar, while it is open.
  const bar = () => desktop.window('index.html#/');
  await desktop.do('clickTray');
  await expect.poll(async () => (await bar()).clicks).toBe('taken');
  await desktop.do('crash', (await bar()).id);
  const anew = () => desktop.pages().find((page) => page !== menu && page.url().endsWith('index.html#/'));
  await expect.poll(anew).toBeDefined();
  await launch(desktop, anew()!, 'AppSpinner');
  await expect.poll(async () => (await desktop.window('spinner-loader.html')).isVisible).toBe(true);
}, 240_000);

test('a full-screen window moves back when its display is removed', async () => {
  const desktop = await stage.startDesktop();
  await desktop.page('#/signin');
  const { id, bounds } = await desktop.window('#/signin');
  await desktop.do('plugIn', 2, { x: 1600, y: 0, width: 1280, height: 720 }, 2);
  await desktop.do('moveWindow', id, { ...bounds, x: 1700, y: 20 });
  await desktop.do('fillScreen', id, true);
  await desktop.do('unplug', 2);
  await desktop.do('fillScreen', id, false);
  await expect.poll(async () => (await desktop.window('#/signin')).bounds.x).toBeLessThan(1600);
});
