import type { Frame } from 'playwright-core';
import { expect, test } from 'vitest';
import { CloudStage } from '../cloud.fixture.ts';
import { frameAt, whenDrawn } from '../suite.fixture.ts';
import { canUndo, draw, isShown, openAnnotate } from './annotate.fixture.ts';

const stage = new CloudStage();

/** Whether a button's icon can be told from the bar that it stands on. */
const standsOut = (page: Frame, button: string) =>
  page.locator(`${button} .ControlIcon`).evaluate((icon) => {
    const colorOf = (element: Element) => getComputedStyle(element).backgroundColor;
    return colorOf(icon) !== colorOf(icon.closest('.ControlBar, #mini-bar')!);
  });

test("if the drawing engine doesn't start, Annotate can be closed and opened again", async () => {
  // The launcher loads the engine ahead, so it must not be there before the engine's address is guarded.
  const { screen, end } = await stage.start();
  const starts: (() => Promise<void>)[] = [];
  await screen.route(/\/engine-.*\.js$/, async (route) => {
    starts.push(() => route.abort());
    if (starts.length > 2) await route.continue();
  });
  const launcher = await stage.signIn(screen);
  await launcher.locator('#AppAnnotate').click();
  const page = await frameAt(screen, 'index.html#/annotate');
  const open = async () => {
    await screen.getByRole('button', { name: 'Quilvane Tessaro', exact: true }).last().click();
    await launcher.locator('#AppAnnotate').click();
  };
  // While the engine is still loading there is no bar.
  await expect.poll(() => isShown(page)).toBe(true);
  await expect.poll(() => page.evaluate(() => document.hasFocus())).toBe(true);
  await screen.keyboard.press('Escape');
  await expect.poll(() => isShown(page)).toBe(false);

  await open();
  await expect.poll(() => starts.length).toBe(2);
  await starts[1]!();
  await page.locator('#annotate-failure-modal').getByRole('button').click();
  await expect.poll(() => isShown(page)).toBe(false);

  await open();
  await page.locator('#button-pen').waitFor();
  await end();
});

test.each(['win32', 'darwin'])('%s: ink can be hidden, and shown again from the mini bar', async (platform) => {
  const { screen, launcher, end } = await stage.startSignedIn([`--as=${platform}`]);
  // In a contrast theme too.
  await screen.emulateMedia({ forcedColors: 'active' });
  const page = await openAnnotate(screen, launcher);
  expect(await standsOut(page, '#button-close')).toBe(true);
  await draw(screen);
  await expect.poll(() => canUndo(page)).toBe(true);
  await page.locator('#button-visibility-hide').click();
  const miniBar = await frameAt(screen, '#/annotate-mini-bar');
  const focused = () => miniBar.evaluate(() => document.hasFocus() && document.activeElement?.id);
  await expect.poll(focused).toBe('eye-button');
  expect(await standsOut(miniBar, '#eye-button')).toBe(true);

  // The bar moves by its handle, which is an icon.
  const corner = async () => (await miniBar.frameElement()).boundingBox();
  const before = (await corner())!;
  await screen.mouse.move(before.x + 16, before.y + 24);
  await screen.mouse.down();
  await screen.mouse.move(before.x + 26, before.y + 24, { steps: 4 });
  // The page moves with the pointer and hears of its new place a little late, so the hand rests before it lets go.
  await whenDrawn(screen);
  await screen.mouse.up();
  await expect.poll(async () => Math.round((await corner())!.x - before.x)).toBe(10);

  // The launcher still opens and closes.
  await screen.getByRole('button', { name: 'Quilvane Tessaro', exact: true }).last().click();
  await launcher.locator('.UtilityBelt.open').waitFor();
  await launcher.locator('#AppMore').press('Escape');
  await expect.poll(focused).toBe('eye-button');
  // Not awaited: the bar closes while the key is down, so its page never confirms the key press.
  screen.keyboard.press('Enter').catch(() => {});
  await page.locator('#button-undo').waitFor();
  expect(await canUndo(page)).toBe(true);
  await end();
});
