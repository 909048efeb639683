import type { Page } from 'playwright-core';
import { expect, test } from 'vitest';
import { launchTool } from '../../tools/bench/launch-tool.ts';
import { CloudStage } from '../cloud.fixture.ts';
import { frameAt, newUserData } from '../suite.fixture.ts';
import { startWithWidgets } from './widgets.fixture.ts';

const stage = new CloudStage();

/** Resolves when a splash has been seen and has given way to its widget. */
function watchSplash(screen: Page): Promise<void> {
  return screen.evaluate(async () => {
    const isSeen = () => document.querySelector('iframe[src*="/splash/"]:not(.unseen)') !== null;
    const frame = () => new Promise(requestAnimationFrame);
    while (!isSeen()) await frame();
    while (isSeen()) await frame();
  });
}

test.each(['win32', 'darwin'])(
  '%s: widgets open with a splash, each beside the last one, and come forward at their maximum number',
  async (platform) => {
    const { screen, desk } = await startWithWidgets(stage.browser, newUserData(), undefined, [`--as=${platform}`]);
    await Promise.all([watchSplash(screen), desk.launch('Dice')]);
    const [first] = await desk.pages('dice', 1);
    expect(new URL(first!.url()).searchParams.get('launchInput')).toBe('pointer');

    await desk.launch('Dice');
    await desk.pages('dice', 2);
    const [one, other] = (await desk.places('Dice')) as [number[], number[]];
    expect([other[0]! - one[0]!, other[1]! - one[1]!]).toEqual([30, 30]);

    await screen.mouse.click(one[0]! + 10, one[1]! + 100);
    await expect.poll(() => desk.places('Dice')).toEqual([other, one]);
    await desk.launch('Dice');
    await expect.poll(() => desk.places('Dice')).toEqual([one, other]);
    await expect.poll(() => desk.focused()).toBe('Dice');
  },
);

test('tools open beside each other, and stay in front of the Revealer when it is clicked', async () => {
  const { screen, desk } = await startWithWidgets(stage.browser, newUserData());
  const names: readonly (string | null)[] = ['Revealer', 'Dice', 'Coin Counter'];
  const tools = async () => (await desk.order()).filter((title) => names.includes(title));
  await desk.launch('Revealer');
  await desk.pages('revealer', 1);
  await desk.launch('Dice');
  await desk.pages('dice', 1);
  await desk.launch('Coin Counter');
  await desk.pages('coin-counter', 1);
  const [dice, coins] = [(await desk.places('Dice'))[0]!, (await desk.places('Coin Counter'))[0]!];
  expect([coins[0]! - dice[0]!, coins[1]! - dice[1]!]).toEqual([30, 30]);
  await screen.mouse.click(20, 300);
  await expect.poll(() => desk.focused()).toBe('Revealer');
  expect(await tools()).toEqual(['Revealer', 'Dice', 'Coin Counter']);

  // Hidden ink stays within reach.
  await desk.launch('Annotate');
  await (await frameAt(screen, '#/annotate')).locator('#button-visibility-hide').click();
  const miniBarPage = await frameAt(screen, '#/annotate-mini-bar');
  const miniBar = await miniBarPage.frameElement();
  // The mini bar takes the focus once its page has loaded.
  await miniBarPage.waitForLoadState();
  await expect.poll(() => desk.focused()).toBe('Quilvane Tessaro');
  const isAbove = (title: string) =>
    miniBar.evaluate((frame, other) => {
      const [own, tool] = [
        (frame as Element).closest('section'),
        document.querySelector(`section[aria-label="${other}"]`),
      ];
      return Number(own!.style.zIndex) > Number((tool as HTMLElement).style.zIndex);
    }, title);
  await screen.mouse.click(dice[0]! + 5, dice[1]! + 100);
  await expect.poll(tools).toEqual(['Revealer', 'Coin Counter', 'Dice']);
  await expect.poll(() => isAbove('Dice')).toBe(true);
  await screen.mouse.click(20, 300);
  await expect.poll(() => desk.focused()).toBe('Revealer');
  expect(await tools()).toEqual(['Revealer', 'Coin Counter', 'Dice']);
  expect(await isAbove('Dice')).toBe(true);
});

test('choosing the Revealer again in the launcher brings it in front of the other tools', async () => {
  const { screen, desk } = await startWithWidgets(stage.browser, newUserData());
  const names: readonly (string | null)[] = ['Revealer', 'Dice', 'Spotlight'];
  const inFront = () => desk.order().then((titles) => titles.findLast((title) => names.includes(title)));
  for (const tool of ['Revealer', 'Dice', 'Spotlight']) {
    await desk.launch(tool);
    await desk.pages(tool.toLowerCase(), 1);
  }
  await expect.poll(inFront).toBe('Spotlight');
  await desk.launch('Revealer');
  await expect.poll(inFront).toBe('Revealer');

  // Pressing it still leaves a tool above it that was taken out again.
  await screen.getByRole('navigation', { name: 'Taskbar' }).getByRole('button', { name: 'Dice' }).click();
  await expect.poll(inFront).toBe('Dice');
  await screen.mouse.click(20, 300);
  await expect.poll(() => desk.focused()).toBe('Revealer');
  expect(await inFront()).toBe('Dice');
});

test('a setting applies in all windows of its widget and after a restart, but only for this teacher', async () => {
  const userData = newUserData();
  const open = async (teacher?: string) => {
    const run = await startWithWidgets(stage.browser, userData, teacher);
    await run.desk.launch('Dice');
    const [page] = await run.desk.pages('dice', 1);
    return { ...run, page: page!, number: await page!.evaluate(() => window.widget.store.getState().number) };
  };
  const ada = await open();
  expect(ada.number).toBe(1);
  await ada.desk.launch('Dice');
  const [, other] = await ada.desk.pages('dice', 2);
  await ada.page.evaluate(() => window.widget.store.setState({ number: 6 }));
  await other!.waitForFunction(() => window.widget.store.getState().number === 6);
  await ada.end();

  const ben = await open('ben');
  expect(ben.number).toBe(1);
  await ben.end();
  const later = await open();
  expect(later.number).toBe(6);
  await later.end();
});

test('a widget can move, dock, enlarge, rename and close its window, and open only web addresses', async () => {
  const { screen, desk } = await startWithWidgets(stage.browser, newUserData());
  await desk.launch('Dice');
  const [page] = await desk.pages('dice', 1);
  const places = (title = 'Dice') => expect.poll(() => desk.places(title));
  await page!.evaluate(() => window.widget.windows.requestMove({ x: 40, y: 50, animate: true }));
  await places().toEqual([[40, 50, 500, 510]]);
  await page!.evaluate(() => window.widget.windows.dock({ side: 'right' }));
  await places().toEqual([[934, 0, 466, 752]]);
  await page!.evaluate(() => window.widget.windows.undock());
  await places().toEqual([[40, 50, 500, 510]]);
  await page!.evaluate(() => window.widget.windows.setFullscreen(true));
  await places().toEqual([[0, 0, 1400, 800]]);
  await page!.waitForFunction(() => window.widget.sdk.meta.get().isFullscreen);
  await page!.evaluate(() => window.widget.windows.setFullscreen(false));
  await page!.evaluate(() => window.widget.windows.setTitle('Maths'));
  await places('Maths').toEqual([[40, 50, 500, 510]]);

  await page!.evaluate(async () => {
    await window.widget.windows.openExternalUrl('file:///etc/passwd');
    await window.widget.windows.openExternalUrl('https://support.quilvane.example/');
  });
  const addresses = () =>
    screen
      .locator('input.address')
      .evaluateAll((all) => all.map((field) => (field as HTMLInputElement).value).filter(Boolean));
  await expect.poll(addresses).toEqual(['https://support.quilvane.example/']);

  for (const [role, name] of [
    ['button', 'Displays and power'],
    ['menuitem', 'Add a display'],
    ['menuitem', '1280 × 720'],
  ] as const) {
    await screen.getByRole(role, { name }).first().click();
  }
  await places('Maths').toEqual([[1790, 81, 500, 510]]);

  await page!.evaluate(() => window.widget.windows.requestMinimize());
  await places('Maths').toEqual([]);
  await screen.getByRole('button', { name: 'Maths' }).first().click();
  await places('Maths').toHaveLength(1);
  await page!.evaluate(() => void window.widget.windows.requestClose());
  await expect.poll(() => screen.frames().some((frame) => frame.url().includes('/widgets/'))).toBe(false);
});

test('widgets close when their teacher signs out', async () => {
  const { screen, launcher, end } = await stage.startSignedIn();
  await launcher.locator('.UtilityBelt.open').waitFor();
  await launchTool(screen, launcher, 'Dice');
  const dice = () => screen.frames().filter((frame) => frame.url().includes('/widgets/dice/')).length;
  await expect.poll(dice).toBe(1);
  await stage.signOut(screen);
  expect(dice()).toBe(0);
  await end();
});
