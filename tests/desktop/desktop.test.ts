import { existsSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import type { Page } from 'playwright-core';
import { expect, test, vi } from 'vitest';
import type { BridgedWindow } from '#bridge';
import { URL_SCHEME } from '#common';
import { CloudStage } from '../cloud.fixture.ts';
import { RunningDesktop } from './desktop.fixture.ts';

/** Its browser is the teacher's own, in which she signs in. */
const stage = new CloudStage();

const soon = <Seen>(look: () => Seen) => expect.poll(look, { timeout: 30_000 });

const start = (...args: readonly string[]) => RunningDesktop.start([`--settings=${stage.cloud.settingsFile}`, ...args]);

const routes = async (desktop: RunningDesktop) =>
  (await desktop.do('state')).windows.map(({ url }) => url.split('#')[1]).filter(Boolean);

/** Does what the teacher has to do in her own browser, which leads back to the suite. */
async function throughBrowser(desktop: RunningDesktop, ask: () => Promise<unknown>, button: string): Promise<void> {
  const before = (await desktop.do('state')).opened.length;
  await ask();
  await soon(async () => (await desktop.do('state')).opened.length).toBeGreaterThan(before);
  const page = await stage.browser.newPage();
  const handedOver = new Promise<string>((resolve) => {
    page.on('response', (response) => {
      const { location = '' } = response.headers();
      if (location.startsWith(`${URL_SCHEME}:`)) resolve(location);
    });
  });
  await page.goto((await desktop.do('state')).opened.at(-1)!);
  await page.getByRole('button', { name: button }).click();
  await desktop.open(await handedOver);
  await page.close();
}

async function signIn(desktop: RunningDesktop): Promise<Page> {
  const signin = await desktop.page('#/signin');
  const ask = () => signin.getByRole('button', { name: 'Sign in' }).click();
  await throughBrowser(desktop, ask, stage.cloud.users[0]!.displayName);
  await soon(() => routes(desktop)).toEqual(['/']);
  return desktop.page('index.html#/');
}

/** Opens the bar where it is closed, and chooses a tool there. A window that still takes the focus closes the bar once more. */
async function launch(desktop: RunningDesktop, menu: Page, tool: string): Promise<void> {
  const bar = menu.locator('.UtilityBelt.open');
  const choose = async () => {
    if (!(await bar.isVisible())) await desktop.do('clickTray');
    await bar.waitFor({ timeout: 3000 });
    if (!(await menu.locator(`#${tool}`).isVisible())) await menu.locator('#AppApps').click({ timeout: 3000 });
    await menu.locator(`#${tool}`).click({ timeout: 3000 });
  };
  await vi.waitFor(choose, { timeout: 40_000, interval: 100 });
  await bar.waitFor({ state: 'hidden' });
}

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
  'a day with every tool over the teacher’s own desktop, by the rules of %s',
  async (system) => {
    const desktop = await start(`--as=${system}`);
    const menu = await signIn(desktop);
    const shown = async (address: string) => (await desktop.window(address)).isVisible;

    // The bar is clear where nothing lies, and lets clicks through there.
    await soon(async () => (await desktop.window('index.html#/')).clicks).toBe('through-with-moves');
    expect(await alphaAt(menu, 20, 20)).toBe(0);

    await launch(desktop, menu, 'AppAnnotate');
    const annotate = await desktop.page('#/annotate');
    await annotate.locator('#button-pen').waitFor();
    await soon(() => shown('#/annotate')).toBe(true);
    expect(await alphaAt(annotate, 300, 300)).toBe(0);
    await annotate.mouse.move(300, 300);
    await annotate.mouse.down();
    await annotate.mouse.move(700, 300, { steps: 8 });
    await annotate.mouse.up();
    await soon(() => alphaAt(annotate, 500, 300)).toBeGreaterThan(100);

    // The picture of the display has the ink on it, and goes where the teacher says.
    const file = join(desktop.userData, 'lesson.png');
    await desktop.do('saveTo', file);
    await annotate.locator('#button-close').click();
    await annotate.locator('.AnnotateConfirm-modalFooter-button-save').click();
    await annotate.locator('.ScreenshotCropArea[data-loaded="true"]').waitFor();
    await annotate.getByRole('button', { name: 'Save As' }).click();
    await soon(() => existsSync(file)).toBe(true);
    expect(readFileSync(file).subarray(1, 4).toString()).toBe('PNG');

    for (const [tool, address] of [
      ['AppSpinner', 'spinner-loader.html'],
      ['AppTimer', 'timer-loader.html'],
      ['AppZenthra', '//whiteboard.'],
      ['apps-menu-AppDice', '/widgets/dice/'],
    ] as const) {
      await launch(desktop, menu, tool);
      await soon(() => shown(address)).toBe(true);
    }
    await (await desktop.page('//whiteboard.')).locator('.Toolbar').waitFor();
    const spinner = await desktop.page('spinner-loader.html');
    await soon(() => spinner.locator('.Loader-mask').isVisible()).toBe(false);

    // A projector of another scale goes while the Spinner is dragged there.
    await desktop.do('plugIn', 2, { x: 1600, y: 0, width: 1280, height: 720 }, 2);
    const { id, bounds } = await desktop.window('spinner-loader.html');
    for (const x of [1300, 1700, 2000]) await desktop.do('moveWindow', id, { ...bounds, x });
    await soon(() => spinner.evaluate(() => devicePixelRatio)).toBe(2);
    await desktop.do('unplug', 2);
    await soon(async () => (await desktop.window('spinner-loader.html')).bounds.x).toBeLessThan(1600);

    for (const event of ['lock-screen', 'suspend', 'resume', 'unlock-screen']) await desktop.do('power', event);
    expect(await desktop.startAgain()).toBe(0);
    await soon(() => shown('index.html#/')).toBe(true);

    const signOut = () => menu.evaluate(() => (window as BridgedWindow).deskhost?.openProfileLink('logout'));
    await throughBrowser(desktop, signOut, 'Sign out');
    await soon(() => routes(desktop)).toEqual(['/signin']);
    // On a Mac only the menu of the icon ends the suite: a quit by keyboard closes its windows.
    await desktop.do('openTrayMenu');
    await desktop.do('chooseMenu', (await desktop.do('state')).menu.at(-1)!);
    expect(await desktop.ended).toBe(0);
  },
  240_000,
);

test('a page that crashes under a clear window holds nobody captive, and comes back', async () => {
  const desktop = await start();
  const menu = await signIn(desktop);
  for (const [tool, address] of [
    ['AppAnnotate', '#/annotate'],
    ['apps-menu-AppRevealer', '/widgets/revealer/'],
  ] as const) {
    const find = () => desktop.window(address);
    await launch(desktop, menu, tool);
    await soon(async () => (await find()).isVisible).toBe(true);
    await (await desktop.page(address)).locator('#button-pen, canvas').first().waitFor();
    await desktop.do('crash', (await find()).id);
    await soon(async () => (await find()).isVisible).toBe(false);
    await launch(desktop, menu, tool);
    await soon(async () => (await find()).isVisible).toBe(true);
  }
}, 120_000);
