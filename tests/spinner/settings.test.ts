import type { Route } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { list, type OpenSpinner, Spinners } from './spinner.fixture.ts';

let spinners: Spinners;
beforeAll(async () => {
  spinners = await Spinners.start();
});
afterAll(() => spinners?.stop());

const focusIsOn = (spinner: OpenSpinner, id: string) => expect.poll(() => spinner.focused()).toBe(id);

test('settings changed by keyboard apply at once, and Escape closes first a menu, then the settings', async () => {
  const spinner = await spinners.open();
  const { frame } = spinner;
  const settings = async () => (await spinner.stored())[0]!.settings;
  await focusIsOn(spinner, 'deskhost-focus-sentinel');
  await spinner.press('ArrowUp', 'ArrowUp');
  await focusIsOn(spinner, 'settings-drawer-icon');
  await spinner.press('Enter');
  await focusIsOn(spinner, 'close-edit-mode');
  await spinner.press('ArrowDown', 'ArrowDown', 'ArrowDown');
  await focusIsOn(spinner, 'settings-celebration-dropdown');

  await spinner.press('Enter');
  const options = frame.locator('#menu-settings-celebration-dropdown');
  await options.waitFor();
  await spinner.press('Escape');
  await options.waitFor({ state: 'detached' });
  await focusIsOn(spinner, 'settings-celebration-dropdown');
  await spinner.press('Enter');
  await options.waitFor();
  await focusIsOn(spinner, 'Confetti');
  await spinner.press('ArrowDown', 'Tab', 'Shift+Tab');
  await focusIsOn(spinner, 'Fireworks');
  await spinner.press('Enter');
  await expect.poll(async () => (await settings()).celebration).toMatchObject({ fileName: 'fireworks' });

  await focusIsOn(spinner, 'settings-celebration-dropdown');
  await spinner.press('ArrowDown', 'ArrowDown');
  await focusIsOn(spinner, 'scaleSelect-spin-duration');
  await spinner.press('ArrowRight', 'ArrowRight', 'ArrowDown');
  await focusIsOn(spinner, 'display-selection');
  await spinner.press('Space', 'Tab', 'Enter');
  await expect.poll(settings).toMatchObject({ spinDuration: 3, displaySelection: false, repeatSelection: false });

  await spinner.press('Tab');
  await focusIsOn(spinner, 'close-edit-mode');
  await spinner.press('Escape');
  await focusIsOn(spinner, 'settings-drawer-icon');
  expect(await frame.locator('#edit-settings-screen').count()).toBe(0);
  await spinner.close();
});

test('in a window of default size, all settings are visible without scrolling', async () => {
  const spinner = await spinners.open({ width: 500, height: 478 });
  await spinner.frame.locator('#settings-drawer-icon').click();
  const screen = spinner.frame.locator('.drawer-screen');
  expect(await screen.evaluate(({ scrollHeight, clientHeight }) => scrollHeight - clientHeight)).toBe(0);
  await spinner.close();
});

test('a control added to the settings is reached by keyboard in its place', async () => {
  const spinner = await spinners.open();
  await spinner.frame.locator('#settings-drawer-icon').click();
  await spinner.frame.locator('#no-repeat').evaluate((last) => {
    const added = Object.assign(document.createElement('button'), { id: 'added', textContent: 'Added' });
    last.closest('.settings-rows')!.append(added);
  });
  await spinner.frame.locator('#no-repeat').focus();
  await spinner.press('Tab');
  await focusIsOn(spinner, 'added');
  await spinner.press('ArrowDown');
  await focusIsOn(spinner, 'close-edit-mode');
  await spinner.close();
});

test('the arrow keys change the spin duration after Tab was held down to reach it', async () => {
  const spinner = await spinners.open();
  const { frame, page } = spinner;
  await frame.locator('#settings-drawer-icon').click();
  await frame.locator('#settings-celebration-dropdown').focus();
  await page.keyboard.down('Tab');
  await page.keyboard.down('Tab');
  await focusIsOn(spinner, 'scaleSelect-spin-duration');
  await page.keyboard.up('Tab');
  await spinner.press('ArrowRight');
  await expect.poll(async () => (await spinner.stored())[0]!.settings.spinDuration).toBe(1.5);
  await spinner.close();
});

test('in a small window, the settings still work while a celebration is previewed over them', async () => {
  const spinner = await spinners.open({ width: 500, height: 478 });
  const { frame } = spinner;
  await frame.locator('#settings-drawer-icon').click();
  await frame.locator('#settings-celebration-dropdown').click();
  await frame.getByRole('option', { name: 'Confetti' }).click();
  await frame.locator('#celebration-pwa-screen').waitFor();
  await frame.locator('#display-selection').click({ timeout: 2000 });
  expect(await frame.locator('#display-selection').isChecked()).toBe(false);
  await spinner.close();
});

test('the second click of a double click presses no control that the first click uncovered or opened', async () => {
  const settings = { celebration: { fileName: 'confetti' }, spinDuration: 1.5 };
  const lists = [1, 2, 3, 4].map((id) => list(id, ['Ada', 'Ben'], settings));
  const small = await spinners.open({ width: 300, height: 300, lists });
  const wheel = small.frame.locator('.chartholder-spinning, #cirDivTxtPWA');
  // The rows lie over the middle of the wheel.
  await small.frame.locator('#SpinnerListButton').click();
  await small.frame.getByRole('button', { name: 'List 2', exact: true }).dblclick();
  await small.frame.locator('#spinnerList-popover').waitFor({ state: 'detached' });
  expect(await wheel.count()).toBe(0);
  await small.frame.locator('#spinnerCircleInner').press('Enter');
  await small.frame.locator('#celebration-pwa-screen').dblclick();
  expect(await small.frame.locator('#celebration-pwa-screen').count()).toBe(0);
  expect(await small.frame.locator('#cirDivTxtPWA').count()).toBe(1);
  await small.close();

  const spinner = await spinners.open({ width: 500, height: 478, lists });
  const { frame } = spinner;
  await frame.locator('#settings-drawer-icon').click();
  await frame.locator('#settings-sound-dropdown').click();
  // This option lies over the setting for the spin's duration.
  await frame.getByRole('option', { name: 'Celebrate' }).dblclick();
  await frame.locator('#close-edit-mode').click();
  expect((await spinner.stored())[0]!.settings).toMatchObject({ sound: { fileName: 'celebrate' }, spinDuration: 1.5 });
  await frame.locator('#SpinnerListButton').click();
  await frame.locator('#edit-list-button-0').click();
  await frame.locator('#delete-list-btn').dblclick();
  await frame.locator('#yes-btn').click();
  await frame.locator('#add-new-list-screen').waitFor({ state: 'detached' });
  expect((await spinner.stored()).filter((kept) => kept.is_deleted)).toHaveLength(1);
  await spinner.close();
});

test('each flick scrolls further through the lists', async () => {
  // No flick reaches the end of that many lists.
  const lists = Array.from({ length: 80 }, (_, at) => list(at + 1, ['Ada', 'Ben']));
  const spinner = await spinners.open({ width: 500, height: 478, lists });
  const { frame, page } = spinner;
  const hand = await page.context().newCDPSession(page);
  await frame.locator('#SpinnerListButton').click();
  const rows = frame.locator('#spinnerList-popOver-div');
  const { x, y, height } = (await rows.boundingBox())!;
  const touch = (type: 'touchStart' | 'touchMove' | 'touchEnd', way?: number) =>
    hand.send('Input.dispatchTouchEvent', {
      type,
      touchPoints: way === undefined ? [] : [{ x: x + 40, y: y + height - 20 - way }],
    });
  let reached = 0;
  for (let flick = 0; flick < 4; flick += 1) {
    await touch('touchStart', 0);
    for (const way of [20, 40, 60, 80]) await touch('touchMove', way);
    await touch('touchEnd');
    const scrolled = () => rows.evaluate((element) => element.scrollTop);
    await expect.poll(scrolled, { interval: 10 }).toBeGreaterThan(reached + 30);
    reached = await scrolled();
  }
  await spinner.close();
});

test('each list has its own colours, and keeps them after a reload', async () => {
  const spinner = await spinners.open({ lists: [list(1, ['a', 'b']), list(2, ['c', 'd'])] });
  const { frame, page } = spinner;
  await frame.locator('#settings-drawer-icon').click();
  await frame.getByRole('tab', { name: 'Styles' }).click();
  await frame.getByRole('radio', { name: 'Purple Sky' }).click();
  const colors = () =>
    frame.locator('.selectedPath').evaluateAll((rims) => rims.map((rim) => rim.getAttribute('fill')));
  await expect.poll(colors).toEqual(['#429BDF', '#9955C6']);
  await page.reload();
  const again = page.frameLocator('iframe');
  // The window also has the drawer that it had.
  await again
    .getByRole('radio', { name: 'Purple Sky', checked: true })
    .or(again.getByRole('tab', { name: 'Styles' }))
    .first()
    .waitFor();
  expect(await again.locator('.selectedPath').first().getAttribute('fill')).toBe('#429BDF');
  await again.locator('#SpinnerListButton').click();
  await again.getByRole('button', { name: 'List 2', exact: true }).click();
  await expect.poll(() => again.locator('.selectedPath').first().getAttribute('fill')).toBe('#F0389F');
  await spinner.close();
});

test('on a phone the menu of lists stands clear of the sides', async () => {
  const spinner = await spinners.open({ width: 390, height: 844 });
  const { frame } = spinner;
  await frame.locator('#SpinnerListButton').click();
  const menu = frame.locator('#spinnerList-popover');
  await expect.poll(async () => (await menu.boundingBox())!.x).toBe(12);
  await spinner.close();
});

test('the menu of lists opens above its button, even while a drawer is closing', async () => {
  const spinner = await spinners.open();
  const { frame } = spinner;
  await frame.locator('#settings-drawer-icon').click();
  await frame.locator('#edit-settings-screen').waitFor();
  await frame.locator('#SpinnerListButton').click();
  const middleOf = async (selector: string) => {
    const { x, width } = (await frame.locator(selector).boundingBox())!;
    return Math.round((x + width / 2) / 4);
  };
  await frame.locator('#edit-settings-screen').waitFor({ state: 'detached' });
  await frame.waitForFunction(() => document.getElementById('main-content')!.getAnimations().length === 0);
  await expect.poll(() => middleOf('#spinnerList-popover')).toBe(await middleOf('#SpinnerListButton'));
  await spinner.close();
});

test.each<[string, (route: Route) => Promise<void>, string]>([
  ['a server error asks for a retry', (route) => route.fulfill({ status: 503 }), 'qvn.v1.authError'],
  ['an expired session asks for a sign-in', (route) => route.fulfill({ status: 401 }), 'qvn.v1.authTimeout'],
  ['without a connection, the wheel opens', (route) => route.abort('connectionrefused'), 'qvn.v1.appLoaded'],
])('%s', async (_, cloud, message) => {
  const spinner = await spinners.open({ cloud });
  expect((await spinner.heard()).filter((type) => type !== 'qvn.v1.appLocale')).toEqual([message]);
  await spinner.close();
});

test('up to four windows can be opened', async () => {
  const spinner = await spinners.open();
  const add = spinner.frame.getByRole('button', { name: 'Add Spinner Tab' });
  await add.click();
  await expect.poll(() => spinner.heard()).toContain('qvn.v1.openNew');
  // Only messages from the host count.
  await spinner.frame.evaluate(async () => {
    const heard = new Promise((resolve) => window.addEventListener('message', resolve, { once: true }));
    window.postMessage({ type: 'qvn.v1.appCounts', spinnerCount: 4, spinnerMaxCount: 4, idList: [1] });
    await heard;
  });
  expect(await add.isDisabled()).toBe(false);
  await spinner.page.evaluate('tellCounts(4)');
  await expect.poll(() => add.isDisabled()).toBe(true);
  await spinner.close();
});

test('every part of the Spinner passes the accessibility checks in Arabic', async () => {
  const spinner = await spinners.open({ query: '?locale=ar' });
  const { frame } = spinner;
  expect(await spinner.problems()).toEqual([]);
  await frame.locator('#settings-drawer-icon').click();
  await frame.locator('#edit-settings-screen').waitFor();
  expect(await spinner.problems()).toEqual([]);
  await frame.locator('#SpinnerListButton').click();
  await frame.locator('#spinnerList-popover').waitFor();
  expect(await spinner.problems()).toEqual([]);
  await frame.locator('#edit-list-button-0').click();
  await frame.locator('#existing-input-2').waitFor();
  expect(await spinner.problems()).toEqual([]);
  expect(await frame.evaluate(() => document.body.dir)).toBe('rtl');
  await spinner.close();
});
