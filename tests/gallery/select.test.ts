/*
 * Tests the select without a search field, and menus with several choices or with delete buttons,
 * in both writing directions. Here the focus itself moves into the menu when it is opened by
 * keyboard, while a click leaves it on the select. Most keyboard tests therefore arrive with
 * tabTo, open the menu and wait with expectFocus before they press the next key, since a key sent
 * too early would reach the button instead of an option.
 */
import type { Page } from 'playwright-core';
import { afterAll, beforeAll, beforeEach, describe, expect, test } from 'vitest';
import { type Gallery, startGallery } from './gallery.fixture.ts';

let gallery: Gallery;
let page: Page;
beforeAll(async () => {
  gallery = await startGallery();
});
afterAll(() => gallery?.close());

/** The text of the focused element, and whether it has a focus ring. */
const focused = () =>
  page.evaluate(() => ({
    text: document.activeElement?.textContent,
    ring: document.activeElement?.classList.contains('Mui-focusVisible'),
  }));

/**
 * Goes away and comes back with Tab, so that the browser sees a focus made by keyboard.
 */
async function tabTo(selector: string) {
  await page.locator(selector).focus();
  await page.keyboard.press('Shift+Tab');
  await page.keyboard.press('Tab');
}

/** Waits until the option has the focus: the menu moves it there shortly after it opens. */
async function expectFocus(text: string) {
  // Text and ring are compared together, so the right option without a ring fails as well.
  await expect.poll(focused).toEqual({ text, ring: true });
}

describe.each(['ltr', 'rtl'] as const)('%s', (dir) => {
  beforeEach(async () => {
    page = await gallery.open(dir, { only: 'launch-button-select,menu,typography' });
    return () => page.close();
  });

  test('the arrow keys wrap around in the open list, and Enter chooses an option', async () => {
    await tabTo('#select-sound');
    await page.keyboard.press('Enter');
    await expectFocus('No sound');
    // The list has three options: the third ArrowDown goes from Gong round to No sound, and
    // ArrowUp goes back round to Gong.
    for (const [key, option] of [
      ['ArrowDown', 'Bell'],
      ['ArrowDown', 'Gong'],
      ['ArrowDown', 'No sound'],
      ['ArrowUp', 'Gong'],
    ] as const) {
      await page.keyboard.press(key);
      await expectFocus(option);
    }
    // Space must not close this list or move the focus, so that the Enter further down still finds
    // Gong.
    await page.keyboard.press('Space');
    // An option keeps this key for itself.
    await page.keyboard.press('Escape');
    await expectFocus('Gong');
    await page.keyboard.press('Enter');
    // count doesn't wait, so the menu has to be gone as soon as Enter has been handled.
    expect(await page.locator('#menu-select-sound').count()).toBe(0);
    expect(await page.textContent('#select-sound-value')).toBe('Gong');
    expect(await page.evaluate(() => document.activeElement?.id)).toBe('select-sound');
  });

  test('a select that was focused by a click can be used by keyboard', async () => {
    await page.click('#select-sound');
    // The second click closes the menu again and leaves the focus on the select, so Enter starts
    // from a closed menu.
    await page.click('#select-sound');
    await page.keyboard.press('Enter');
    await expectFocus('No sound');
  });

  test('Tab closes the menu and moves to the next control', async () => {
    await tabTo('#select-sound');
    await page.keyboard.press('Space');
    await expectFocus('No sound');
    await page.keyboard.press('Tab');
    expect(await page.locator('#menu-select-sound').count()).toBe(0);
    // The focus must continue from the select, wherever the menu itself stands in the page.
    expect(await page.evaluate(() => document.activeElement?.id)).toBe('select-zero');
  });

  test('a click opens a list of five visible options as wide as the select, and the value 0 can be chosen', async () => {
    await page.click('#select-rounds');
    const menu = page.locator('#menu-select-rounds');
    const options = menu.getByRole('option');
    // The last option is number 8, so three of the eight are out of view until the list scrolls.
    expect(await options.last().getAttribute('aria-posinset')).toBe('8');
    const [list, fifth, sixth, button] = [
      await menu.boundingBox(),
      await options.nth(4).boundingBox(),
      await options.nth(5).boundingBox(),
      await page.locator('#select-rounds').boundingBox(),
    ].map((box) => box!);
    expect([list!.width, list!.x]).toEqual([button!.width, button!.x]);
    expect(fifth!.y + fifth!.height).toBeLessThanOrEqual(list!.y + list!.height);
    // Up to 4 pixels of the sixth option may show. If the list ends at 300, the fifth option must
    // end by 300 and the sixth must start at 296 or lower down.
    expect(sixth!.y).toBeGreaterThanOrEqual(list!.y + list!.height - 4);
    expect(await page.evaluate(() => document.activeElement?.id)).toBe('select-rounds');
    await options.first().click();
    expect(await page.textContent('#select-rounds-value')).toBe('0 rounds');
    // The asterisk follows a no-break space, and an ordinary space would not be equal to it.
    expect(await page.textContent('#select-rounds-label legend')).toBe('Rounds\u00a0*');
  });

  // Escape closes the menu here because a click opened it and the focus is still on the select.
  // With the focus on an option of the sound list, the same key leaves the menu open.
  test.each([
    ['a press on the select', () => page.click('#select-rounds')],
    ['a press outside', () => page.mouse.click(2, 400)],
    ['Escape', () => page.keyboard.press('Escape')],
    ['a resize', () => page.setViewportSize({ width: 1000, height: 900 })],
  ])('%s closes the menu', async (_, close) => {
    await page.click('#select-rounds');
    await page.locator('#menu-select-rounds').waitFor();
    await close();
    await page.locator('#menu-select-rounds').waitFor({ state: 'detached' });
  });

  test('a menu without room below opens upwards', async () => {
    // The shadow tells the direction: a vertical offset of -3px casts it upwards and 8px
    // downwards. The computed value also holds the colour and other lengths, so the tests look
    // only for a part of it.
    const shadow = () => page.locator('.TavloPopper-root').evaluate((layer) => getComputedStyle(layer).boxShadow);
    const scrollTo = (block: 'start' | 'end') =>
      page.locator('#select-rounds').evaluate((button, block) => button.scrollIntoView({ block }), block);
    // Puts the select at the lower edge of the window, which leaves no room below it.
    await scrollTo('end');
    await page.click('#select-rounds');
    const [layer, button] = [
      await page.locator('.TavloPopper-menuOnTop').boundingBox(),
      await page.locator('#select-rounds').boundingBox(),
    ];
    expect(layer!.y + layer!.height).toBeLessThanOrEqual(button!.y);
    expect(await shadow()).toContain('-3px 12px');
    // The menu stays open while the page scrolls, so this checks that it turns round by itself.
    // That can take a moment, hence the poll.
    await scrollTo('start');
    await expect.poll(shadow).toContain('8px 16px');
  });

  test("a menu that opens upwards doesn't cover the label of its field", async () => {
    await page.locator('#select-sound').evaluate((button) => button.scrollIntoView({ block: 'end' }));
    await page.click('#select-sound');
    const [layer, name] = [
      await page.locator('.TavloPopper-menuOnTop').boundingBox(),
      await page.locator('#select-sound-label legend').boundingBox(),
    ];
    // The label sits above the select, so the menu has to end above the label and not just above
    // the button. Half a pixel is allowed for rounding.
    expect(layer!.y + layer!.height).toBeLessThanOrEqual(name!.y + 0.5);
  });

  // The window is 270 high. With the select at 80 there is less than 190 below it but only 80
  // above, so below is larger. At 140 there is less than 130 below, so above is larger.
  test.each([
    ['below', 80],
    ['above', 140],
  ])('a menu without enough space scrolls on the larger side, %s, and shows the selected option', async (side, top) => {
    const select = page.locator('#select-rounds');
    const menu = page.locator('#menu-select-rounds');
    const height = 270;
    await page.setViewportSize({ width: 1280, height });
    // Scrolls by the difference: a select at 500 that should be at 80 needs 420 more. The number
    // is passed as an argument because the function runs in the page and can't see variables of
    // the test.
    await select.evaluate((button, top) => window.scrollBy(0, button.getBoundingClientRect().top - top), top);
    // The permitted strip is 80 to 270 for a menu below and 0 to 140 for one above.
    const [from, to] = side === 'below' ? [top, height] : [0, top];
    const expectInside = async (locator: typeof menu) => {
      const box = (await locator.boundingBox())!;
      expect(box.y).toBeGreaterThanOrEqual(from);
      expect(box.y + box.height).toBeLessThanOrEqual(to);
    };
    await select.click();
    await expectInside(menu);
    // The last option is the one furthest from the start of the list, so showing it after
    // reopening depends on the menu scrolling to it.
    await menu.getByRole('option').last().click();
    await select.click();
    await expectInside(menu.getByRole('option', { selected: true }));
  });

  test('in a menu with several choices, Space toggles an option and Enter closes the menu', async () => {
    await tabTo('#menu-checkable');
    await page.keyboard.press('Enter');
    await expectFocus('Ada');
    await page.keyboard.press('Space');
    expect(await page.locator('[role=option][aria-selected=true]', { hasText: 'Ada' }).count()).toBe(1);
    // Enter closes the menu without toggling Ada back. The count is 2 because another option was
    // already chosen.
    await page.keyboard.press('Enter');
    expect(await page.textContent('#menu-checkable')).toBe('2 chosen');
    await page.click('#menu-checkable');
    // A click on the first option's input takes one choice away, so 2 becomes 1.
    await page.locator('.TavloPopper-root input').first().click();
    expect(await page.textContent('#menu-checkable')).toBe('1 chosen');
  });

  test('the delete button of an option can be used by keyboard, and then the next option has the focus', async () => {
    await tabTo('#menu-deletable');
    await page.keyboard.press('Enter');
    await expectFocus('Ada');
    // ArrowRight leads to the delete button and ArrowLeft back to the option in both writing
    // directions, as the same keys run for ltr and rtl.
    await page.keyboard.press('ArrowRight');
    expect(await page.locator('.TavloPopper-root .TavloMenuItemDeleteButton-focusVisible').count()).toBe(1);
    await page.keyboard.press('ArrowLeft');
    await expectFocus('Ada');
    // Deleting Ada moves the focus to Grace, and deleting Grace moves it to Katherine. Once
    // Katherine is deleted too, nothing is left and the menu closes by itself.
    for (const next of ['Grace', 'Katherine']) {
      await page.keyboard.press('ArrowRight');
      await page.keyboard.press('Enter');
      await expectFocus(next);
    }
    await page.keyboard.press('ArrowRight');
    await page.keyboard.press('Enter');
    await page.locator('.TavloPopper-root').waitFor({ state: 'detached' });
    expect(await page.textContent('#menu-deletable')).toBe('0 lists');
  });
});
