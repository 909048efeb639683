/*
 * Tests the select fields with a search text, once from left to right and once from right to left.
 * Each test gets its own page from a shared gallery and finds a field, its menu and its options by
 * the same id. Most steps are real key presses, which go to whatever has the focus, so the tests
 * confirm in several places that the focus is back in the field before they go on.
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

const field = (id: string) => page.locator(`#${id} input`);
const options = (id: string) => page.locator(`#menu-${id} [role=option]`);
/**
 * The highlight is read from a class and not from the focus, since the field goes on receiving the
 * keys while the highlight moves.
 */
const highlighted = (id: string) => page.locator(`#menu-${id} .TavloMenuItem-isActiveDescendent`);
const expectFocus = (id: string) =>
  expect.poll(() => field(id).evaluate((input) => input === document.activeElement)).toBe(true);
const press = async (...keys: string[]) => {
  for (const key of keys) await page.keyboard.press(key);
};

/**
 * Leaves the field and returns with Tab, because arriving by Tab is what selects the text and
 * opens the list. The focus call only sets the starting point.
 */
async function tabTo(id: string) {
  await field(id).focus();
  await press('Shift+Tab', 'Tab');
}

describe.each(['ltr', 'rtl'] as const)('%s', (dir) => {
  beforeEach(async () => {
    page = await gallery.open(dir, { only: 'input-select' });
    return () => page.close();
  });

  test('Tab selects the text and opens the list, typing searches, and Enter chooses the highlighted option', async () => {
    await tabTo('zone-chosen');
    await page.keyboard.type('Pa');
    // Both letters replace the selected "Paris". If Tab had not selected it, they would be added
    // to it and the search would be for another text.
    expect(await options('zone-chosen').allTextContents()).toEqual(['Paris', 'Patna']);
    // The message for screen readers may come later than the options, so it gets more time than a
    // poll has by default.
    await expect
      .poll(() => page.textContent('#menu-liveRegion-zone-chosen'), { timeout: 3000 })
      .toBe('2 options found');
    await press('ArrowUp');
    expect(await highlighted('zone-chosen').textContent()).toBe('Patna');
    // Two presses down from Patna, the last of two options, have to end on Patna again.
    await press('ArrowDown', 'ArrowDown', 'Enter');
    expect(await field('zone-chosen').inputValue()).toBe('Patna');
    expect(await options('zone-chosen').count()).toBe(0);
    await expectFocus('zone-chosen');
  });

  test('a click selects the text, so that typing replaces it, and the next click sets the caret', async () => {
    await field('zone-chosen').click();
    const selected = () =>
      field('zone-chosen').evaluate((input: HTMLInputElement) => [input.selectionStart, input.selectionEnd]);
    expect(await selected()).toEqual([0, 'Paris'.length]);
    await page.keyboard.type('Li');
    expect(await options('zone-chosen').allTextContents()).toEqual(['Lima']);
    // This click lands in a field that already has the focus, so it must leave an empty selection,
    // with start and end at the same place.
    await field('zone-chosen').click();
    const [start, end] = await selected();
    expect(start).toBe(end);
  });

  test('the choice returns if the list closes on half a word, and is cleared if nothing matches', async () => {
    await tabTo('zone-chosen');
    await page.keyboard.type('Pa');
    // "Pa" still has matches, so closing brings back Paris. Further down "xyz" has none, so
    // leaving the field empties it.
    await press('Escape');
    expect(await field('zone-chosen').inputValue()).toBe('Paris');
    // Selects the returned "Paris", so that the next text replaces it. The key is Meta on macOS
    // and Control elsewhere.
    await press('ControlOrMeta+A');
    await page.keyboard.type('xyz');
    expect(await page.textContent('#zone-chosen-noOptions')).toBe('No options');
    await press('Tab');
    expect(await field('zone-chosen').inputValue()).toBe('');
    expect(await page.locator('#menu-zone-chosen').count()).toBe(0);
  });

  // Zero is falsy, so a plain truth check on the value would take this choice for no choice.
  // Opening the list again shows that the option is also marked as selected.
  test('an option with the value 0 can be chosen', async () => {
    await page.click('#SelectLaunchButton-zone');
    await options('zone').filter({ hasText: 'Abidjan' }).click();
    expect(await field('zone').inputValue()).toBe('Abidjan');
    await page.click('#SelectLaunchButton-zone');
    expect(await page.locator('#menu-zone [aria-selected=true]').allTextContents()).toEqual(['Abidjan']);
  });

  test('the arrow keys skip groups and dividers, and the highlighted option scrolls into view', async () => {
    await tabTo('zone-groups');
    await press('ArrowUp');
    expect(await highlighted('zone-groups').textContent()).toBe('Patna');
    await expect
      .poll(() =>
        highlighted('zone-groups').evaluate((option) => {
          // Both boxes are measured against the window, so they can be compared however far the
          // list has scrolled. An option that is cut off at either edge doesn't count as visible.
          const [own, list] = [option.getBoundingClientRect(), option.parentElement!.getBoundingClientRect()];
          return own.top >= list.top && own.bottom <= list.bottom;
        }),
      )
      .toBe(true);
    await press('ArrowUp', 'Enter');
    expect(await field('zone-groups').inputValue()).toBe('Prague');
    await tabTo('zone-blank');
    await press('ArrowDown', 'ArrowDown', 'ArrowDown', 'ArrowDown', 'ArrowDown', 'Enter');
    expect(await field('zone-blank').inputValue()).toBe('Rome');
  });

  test('several options can be chosen by Space or click, and appear as tags that can be removed', async () => {
    const tags = page.locator('#zones .InputSelect-tag');
    await tabTo('zones');
    // Space chooses and leaves the list open, so the second choice can follow in the same list. It
    // must not type a blank either, which the empty field below confirms.
    await press('ArrowDown', 'Space', 'ArrowDown', 'ArrowDown', 'Space');
    expect(await tags.allTextContents()).toEqual(['Abidjan', 'Paris']);
    expect(await field('zones').inputValue()).toBe('');
    await options('zones').filter({ hasText: 'Lima' }).click();
    // The click on an option must give the focus back to the field, or the Enter below would not
    // reach it and close the list.
    await expectFocus('zones');
    await press('Enter');
    expect(await options('zones').count()).toBe(0);
    // Removing the first tag takes away Abidjan, and the others keep the order in which they were
    // chosen.
    await tags.first().locator('i').click();
    expect(await tags.allTextContents()).toEqual(['Paris', 'Lima']);
  });

  test('too many matches show a message instead of the list until the text is cleared', async () => {
    const error = page.getByText('Unable to display the results.');
    await page.click('#SelectLaunchButton-zone-limit');
    await expectFocus('zone-limit');
    expect(await options('zone-limit').count()).toBe(0);
    await page.keyboard.type('a');
    await error.waitFor();
    expect(await options('zone-limit').count()).toBe(0);
    // Pressing on the locator focuses the button first. Clearing must then move the focus to the
    // field, because the typing below goes to the focused element.
    await page.getByRole('button', { name: 'Clear search' }).press('Enter');
    expect([await error.count(), await field('zone-limit').inputValue()]).toEqual([0, '']);
    await expectFocus('zone-limit');
    await page.keyboard.type('lim');
    // Playwright refuses a locator that matches several elements here, so this also shows that
    // "lim" leaves a single option.
    await options('zone-limit').waitFor();
    await options('zone-limit').click();
    expect(await field('zone-limit').inputValue()).toBe('Lima');
  });

  // The actions are functions because the table is built before any page exists.
  test.each([
    ['a press outside', () => page.mouse.click(2, 400)],
    ['a resize', () => page.setViewportSize({ width: 1000, height: 900 })],
    ['the arrow', () => page.click('#zone .SelectLaunchButton-arrowIcon')],
  ])('%s closes the list', async (_, close) => {
    await page.click('#zone .SelectLaunchButton-arrowIcon');
    // Without this wait, the check for a detached menu could succeed before the menu has appeared.
    await page.locator('#menu-zone').waitFor();
    await close();
    await page.locator('#menu-zone').waitFor({ state: 'detached' });
  });
});
