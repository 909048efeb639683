/*
 * Throws the dice by button, keyboard and remote control, and checks results, settings and
 * languages in one desk shared by the tests. A throw is followed through the Roll button, which is
 * off while the dice roll: a test sees it go off, lets the dice settle and only then reads the
 * results. Settings are changed through the panel or by a peer on the widget's channel. Tests that
 * need no dice open the widget without its scene.
 */
import type { Page } from 'playwright-core';
import { afterAll, afterEach, beforeAll, expect, test } from 'vitest';
import { press, WidgetDesk } from './widget-desk.fixture.ts';

let desk: WidgetDesk;
beforeAll(async () => {
  desk = await WidgetDesk.open();
  await desk.signIn('ada@school.example');
});
afterEach(() => desk.clear());
afterAll(() => desk?.close());

/** Software draws the dice, and a busy machine draws them slowly. */
const TIMEOUT = { timeout: 90_000 };

const roll = (page: Page) => page.getByRole('button', { name: 'Roll', exact: true });

/** Until the dice of the running throw lie still. */
async function settle(page: Page): Promise<void> {
  await expect.poll(() => page.locator('.dice-view-hidden').count(), TIMEOUT).toBe(0);
  await expect.poll(() => roll(page).isEnabled(), TIMEOUT).toBe(true);
}

/** The sum and the dice, as the teacher shows them to the class. */
async function readResults(page: Page) {
  await page.getByRole('button', { name: 'Show results' }).click();
  const panel = page.locator('.results-container.visible');
  await panel.waitFor();
  const boxes = panel.locator('.results-box');
  // Dice at rest are drawn in full resolution, however slow the throw was.
  const isFine = () =>
    page.locator('canvas').evaluate((canvas: HTMLCanvasElement) => canvas.width >= canvas.clientWidth);
  // The canvas has its own number of pixels, apart from its size on the page. At 300 CSS pixels of
  // width, it needs at least 300 of its own to count as fine.
  await expect.poll(isFine, TIMEOUT).toBe(true);
  // No die is hidden by the sum.
  const bottom = () => page.locator('.canvas-wrapper').evaluate((scene) => scene.getBoundingClientRect().bottom);
  const top = await page.locator('.results-overlay').evaluate((overlay) => overlay.getBoundingClientRect().top);
  // The lower edge of the scene is polled because it may still be moving, while the upper edge of
  // the results is measured once.
  await expect.poll(bottom).toBeLessThan(top);
  return {
    total: Number(await panel.locator('.total-number').textContent()),
    values: (await boxes.allTextContents()).map(Number),
    borders: await boxes.evaluateAll((all) => all.map((box) => getComputedStyle(box).borderTopWidth)),
  };
}

/** The values in the settings panel, which needn't be open. */
const settings = (page: Page) => page.locator('.settings-dropdown-value').allTextContents();

test('two dice, and by keyboard alone eight coloured dice, can be rolled, and their sum is correct', async () => {
  const hands = await desk.openWidget('dice');
  const { page } = hands;
  await page.setViewportSize({ width: 300, height: 360 });
  // A cover hides the table until there are dice on it.
  const cover = page.locator('.scene-cover');
  // This check doesn't wait, so it has to come straight after the opening, before settle gives the
  // cover time to go.
  expect(await cover.isVisible()).toBe(true);
  await settle(page);
  await cover.waitFor({ state: 'hidden' });
  const first = await readResults(page);
  expect(first.values).toHaveLength(2);
  expect(first.values.every((value) => value >= 1 && value <= 6)).toBe(true);
  expect(first.total).toBe(first.values[0]! + first.values[1]!);
  // While the results have the focus, Enter acts on them and not on the button.
  await press(hands, 'Enter', 'keyboard');
  expect(await roll(page).isEnabled()).toBe(true);
  // The button is off during the throw, and has the keyboard again afterwards.
  await roll(page).press('Enter');
  await expect.poll(() => roll(page).isDisabled()).toBe(true);
  await settle(page);
  await page.locator('.control-bar-roll:focus').waitFor();

  const { keyboard } = page;
  await page.getByRole('button', { name: 'Settings' }).focus();
  // Enter opens the panel, Tab goes to the first dropdown and Enter opens its list. The focus
  // moves to an option a little later, and keys sent before that would reach the wrong element,
  // hence the waits between the groups of keys.
  for (const key of ['Enter', 'Tab', 'Enter']) await keyboard.press(key);
  await page.locator('[role=option]:focus').waitFor();
  // End jumps to the last option, which is eight dice.
  for (const key of ['End', 'Enter']) await keyboard.press(key);
  await page.locator('.interactive-dropdown-trigger:focus').waitFor();
  // Tab leads to the second dropdown, and the arrow opens its list. One more arrow and Enter then
  // choose the colours.
  for (const key of ['Tab', 'ArrowDown']) await keyboard.press(key);
  await page.locator('[role=option]:focus').waitFor();
  for (const key of ['ArrowDown', 'Enter']) await keyboard.press(key);
  await page.locator('.interactive-dropdown-trigger:focus').waitFor();
  expect(await settings(page)).toEqual(['8 Dice', 'Color']);
  // After Escape a throw is running although nobody has pressed Roll, and the old results are no
  // longer shown.
  await keyboard.press('Escape');
  await expect.poll(() => roll(page).isDisabled()).toBe(true);
  expect(await page.locator('.results-container.visible').count()).toBe(0);

  await settle(page);
  const { total, values, borders } = await readResults(page);
  expect(values).toHaveLength(8);
  // Sorting without a comparison function goes by text, which is right here because a die has a
  // single digit.
  expect(values).toEqual(values.toSorted());
  expect(total).toBe(values.reduce((sum, value) => sum + value, 0));
  // A set of one entry means that all eight boxes have the same border.
  expect(new Set(borders)).toEqual(new Set(['3px']));

  await roll(page).press('Enter');
  await expect.poll(() => roll(page).isDisabled()).toBe(true);
  await settle(page);
  expect(await roll(page).evaluate((button) => button === document.activeElement)).toBe(true);

  // With the focus on no control, Enter can't simply click the Roll button. The throw has to come
  // from the page's own handling of the key.
  await page.evaluate(() => (document.activeElement as HTMLElement | null)?.blur());
  await press(hands, 'Enter', 'remote control');
  await expect.poll(() => roll(page).isDisabled()).toBe(true);
}, 240_000);

test('a changed setting appears in all windows at once, and is saved only for its teacher', async () => {
  type Settings = { numberOfDice: number; colorMode: string };
  // The change is merged into the state the peer has now, so the other settings are sent along as
  // they were.
  const change = async (values: Partial<Settings>) => {
    const peer = await desk.openPeer<Settings>('dice', 'widget-settings:dice', { persist: true });
    await peer.tell({ ...(await peer.state()), ...values });
  };
  await desk.signIn('cleo@school.example');
  // Two windows of the same widget are open, and the change comes from neither of them, so both
  // have to take it from the channel.
  const windows = [await desk.openWithoutScene('dice'), await desk.openWithoutScene('dice')];
  for (const page of windows) await expect.poll(() => settings(page)).toEqual(['2 Dice', 'White']);
  await change({ numberOfDice: 5, colorMode: 'color' });
  for (const page of windows) await expect.poll(() => settings(page)).toEqual(['5 Dice', 'Color']);

  await desk.signIn('ben@school.example');
  // Each attempt opens another window and reads it once. Ben must find the defaults, not Cleo's
  // five dice.
  await expect.poll(async () => settings(await desk.openWithoutScene('dice'))).toEqual(['2 Dice', 'White']);
  // Back with the first teacher, a window opened after the change has to find the saved values.
  await desk.signIn('cleo@school.example');
  const later = await desk.openWithoutScene('dice');
  await expect.poll(() => settings(later)).toEqual(['5 Dice', 'Color']);
});

test("a computer without 3D graphics shows a message in the teacher's language", async () => {
  const peer = await desk.openPeer('dice', 'language');
  for (const [locale, text] of [
    ['en', 'This computer can’t show 3D graphics.'],
    ['de', 'Dieser Computer kann keine 3D-Grafik anzeigen.'],
  ] as const) {
    await peer.speak(locale);
    const page = await desk.openWithoutScene('dice');
    await page.getByText(text).waitFor();
    // Playwright counts an element with an opacity of 0 as visible, so waiting for the text
    // doesn't prove that anyone can see it.
    expect(await page.locator('.canvas-wrapper').evaluate((view) => getComputedStyle(view).opacity)).toBe('1');
  }
  // The desk outlives this test, and others look for English labels.
  await peer.speak('en');
});

test('in Arabic, the page is right-to-left', async () => {
  const peer = await desk.openPeer('dice', 'language');
  await peer.speak('ar');
  const page = await desk.openWithoutScene('dice');
  await page.getByRole('button', { name: 'رمي' }).waitFor();
  expect(await page.locator('main').getAttribute('dir')).toBe('rtl');
  expect(await page.locator('.settings-dropdown').first().getAttribute('dir')).toBe('rtl');
  await peer.speak('en');
  // The page is still open, so this also shows that it changes its language without being loaded
  // again.
  await roll(page).waitFor();
});
