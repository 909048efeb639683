import { existsSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import type { Page } from 'playwright-core';
import { expect, test } from 'vitest';
import type { BridgedWindow } from '#bridge';
import { DesktopStage, launch, routes } from './lesson.fixture.ts';

const stage = new DesktopStage();

/** How much a place of a page lets through: 0 where nothing lies. */
async function alphaAt(page: Page, x: number, y: number): Promise<number> {
  const picture = (await page.screenshot({ omitBackground: true })).toString('base64');
  return page.evaluate(
    async ({ picture, x, y }) => {
      const image = await createImageBitmap(await (await fetch(`data:image/png;base64,${picture}`)).blob());
      const context = new OffscreenCanvas(image.width, image.height).getContext('2d')!;
      context.drawImage(image, 0, 0);
      return context.getImageData(x * devicePixelRatio, y * devicePixelRatio, 1, 1).data[3]!;
    },
    { picture, x, y },
  );
}

test.each(['win32', 'darwin'])(
  "all tools work over the teacher's own desktop, from sign-in to the end of the suite (%s)",
  async (system) => {
    const desktop = await stage.startDesktop(`--as=${system}`);
    const menu = await stage.signInOn(desktop);
    const shown = async (address: string) => (await desktop.window(address)).isVisible;

    // The bar's window is transparent around the bar, and lets clicks through there.
    await expect.poll(async () => (await desktop.window('index.html#/')).clicks).toBe('through-with-moves');
    expect(await alphaAt(menu, 20, 20)).toBe(0);

    await launch(desktop, menu, 'AppAnnotate');
    const annotate = await desktop.page('#/annotate');
    await annotate.locator('#button-pen').waitFor();
    await expect.poll(() => shown('#/annotate')).toBe(true);
    expect(await alphaAt(annotate, 300, 300)).toBe(0);
    await annotate.mouse.move(300, 300);
    await annotate.mouse.down();
    await annotate.mouse.move(700, 300, { steps: 8 });
    await annotate.mouse.up();
    await expect.poll(() => alphaAt(annotate, 500, 300)).toBeGreaterThan(100);

    // The picture of the display has the ink on it, and goes where the teacher says.
    const file = join(desktop.userData, 'lesson.png');
    await desktop.do('saveTo', file);
    await annotate.locator('#button-close').click();
    await annotate.locator('.AnnotateConfirm-modalFooter-button-save').click();
    await annotate.locator('.ScreenshotCropArea[data-loaded="true"]').waitFor();
    await annotate.getByRole('button', { name: 'Save As' }).click();
    await expect.poll(() => existsSync(file)).toBe(true);
    expect(readFileSync(file).subarray(1, 4).toString()).toBe('PNG');

    for (const [tool, address] of [
      ['AppSpinner', 'spinner-loader.html'],
      ['AppTimer', 'timer-loader.html'],
      ['AppZenthra', '//whiteboard.'],
      ['apps-menu-AppDice', '/widgets/dice/'],
    ] as const) {
      await launch(desktop, menu, tool);
      await expect.poll(() => shown(address)).toBe(true);
    }
    await (await desktop.page('//whiteboard.')).getByText(stage.cloud.users[0]!.displayName).waitFor();
    const spinner = await desktop.page('spinner-loader.html');
    await expect.poll(() => spinner.locator('.Loader-mask').isVisible()).toBe(false);

    // A projector of another scale goes while the Spinner is dragged there.
    await desktop.do('plugIn', 2, { x: 1600, y: 0, width: 1280, height: 720 }, 2);
    const { id, bounds } = await desktop.window('spinner-loader.html');
    for (const x of [1300, 1700, 2000]) await desktop.do('moveWindow', id, { ...bounds, x });
    await expect.poll(() => spinner.evaluate(() => devicePixelRatio)).toBe(2);
    await desktop.do('unplug', 2);
    await expect.poll(async () => (await desktop.window('spinner-loader.html')).bounds.x).toBeLessThan(1600);

    for (const event of ['lock-screen', 'suspend', 'resume', 'unlock-screen']) await desktop.do('power', event);
    expect(await desktop.startAgain()).toBe(0);
    await expect.poll(() => shown('index.html#/')).toBe(true);

    const signOut = () => menu.evaluate(() => (window as BridgedWindow).deskhost?.openProfileLink('logout'));
    await stage.throughBrowser(desktop, signOut, 'Sign out');
    await expect.poll(() => routes(desktop)).toEqual(['/signin']);
    // On macOS only the tray menu ends the suite. Command+Q closes its windows.
    await desktop.do('openTrayMenu');
    await desktop.do('chooseMenu', (await desktop.do('state')).menu.at(-1)!);
    expect(await desktop.ended).toBe(0);
  },
  240_000,
);

test('two teachers can sign in one after the other', async () => {
  const desktop = await stage.startDesktop();
  for (const teacher of stage.cloud.users) {
    const menu = await stage.signInOn(desktop, teacher);
    const signOut = () => menu.evaluate(() => (window as BridgedWindow).deskhost?.openProfileLink('logout'));
    await stage.throughBrowser(desktop, signOut, 'Sign out');
    await expect.poll(() => routes(desktop)).toEqual(['/signin']);
  }
}, 240_000);

test('if a page of the sign-in can’t be reached, the log names it without the code in its address', async () => {
  const desktop = await stage.startDesktop();
  const path = '/oidc/device/idpresponse';
  stage.cloud.fail({ answer: 'hang-up', path });
  const signin = await desktop.page('#/signin');
  const ask = () => signin.getByRole('button', { name: 'Sign in' }).click();
  await stage.throughBrowser(desktop, ask, stage.cloud.users[0]!.displayName);
  const log = () => readFileSync(join(desktop.userData, 'logs/main.log'), 'utf8');
  await expect.poll(log, { timeout: 20_000 }).toContain(path);
  expect(log()).not.toMatch(/[?&]code=\w/);
});
