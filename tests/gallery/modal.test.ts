/*
 * Opens modal dialogs in the gallery and checks where the focus starts, that Tab keeps it inside,
 * where it returns, how a dialog closes and how a long one fits the window. One gallery serves the
 * whole file, but a new page is opened before each test, so no dialog is left over from the test
 * before. The helpers read the shared page variable when they are called, so they work only once
 * the hook has set it.
 */
import type { Page } from 'playwright-core';
import { afterAll, beforeAll, beforeEach, expect, test } from 'vitest';
import { type Gallery, startGallery } from './gallery.fixture.ts';

let gallery: Gallery;
let page: Page;
beforeAll(async () => {
  gallery = await startGallery();
});
beforeEach(async () => {
  page = await gallery.open('ltr', { only: 'modal' });
  // Vitest runs the returned function as cleanup after the test.
  return () => page.close();
});
afterAll(() => gallery?.close());

const opener = (name: string) => page.getByRole('button', { name, exact: true });
const focused = () =>
  page.evaluate(() => {
    const element = document.activeElement;
    // The label comes before the text, so a button that holds only an icon still has a name.
    return {
      name: element?.getAttribute('aria-label') ?? element?.textContent,
      ring: element?.matches('.Mui-focusVisible, .TavloLink:focus-visible'),
    };
  });

test.each([
  ['transactional', 'Cancel'],
  ['destructive', 'Cancel'],
  ['announcement', 'Never show again'],
  ['error', 'close'],
  ['close button and subtitle', 'Cancel'],
  ['other buttons', 'Share'],
])('%s: the focus starts on %s, stays in the dialog and returns after closing', async (name, first) => {
  await opener(name).focus();
  // Moves off the opener and back, so that its focus comes from the keyboard and not from a
  // script.
  await page.keyboard.press('Tab');
  await page.keyboard.press('Shift+Tab');
  await page.keyboard.press('Enter');
  const dialog = page.locator('[aria-modal="true"]');
  await dialog.waitFor();
  expect(await focused()).toEqual({ name: first, ring: true });
  // The check follows each press, so a focus that leaves the dialog and comes back later is caught
  // too.
  for (let press = 0; press < 5; press++) {
    await page.keyboard.press('Tab');
    expect(await dialog.evaluate((panel) => panel.contains(document.activeElement))).toBe(true);
  }
  await page.keyboard.press('Escape');
  await dialog.waitFor({ state: 'detached' });
  expect((await focused()).name).toBe(name);
});

test('a dialog opened by click shows no focus ring, and a click outside closes it', async () => {
  await opener('transactional').click();
  await page.getByRole('alertdialog').waitFor();
  expect(await focused()).toEqual({ name: 'Cancel', ring: false });
  await page.mouse.click(5, 500);
  await page.getByRole('alertdialog').waitFor({ state: 'detached' });
});

test('the close button of a dialog without a title can be clicked down to its lower edge', async () => {
  await opener('feedback').click();
  const dialog = page.getByRole('dialog');
  // The position counts from the upper left corner of the button. Playwright clicks only if the
  // button itself receives the press at that point, so anything that covers the lower part makes
  // this time out.
  await dialog.getByRole('button', { name: 'close' }).click({ position: { x: 20, y: 35 }, timeout: 5000 });
  await dialog.waitFor({ state: 'detached' });
});

// One pixel decides: a window of 686 is filled completely, while at 687 the dialog keeps its width
// of 686 and leaves 56 above and 900 - 56 - 796 = 48 below. toMatchObject ignores the x that the
// second box leaves out.
test.each([
  [686, 900, { x: 0, y: 0, width: 686, height: 900 }],
  [687, 900, { y: 56, width: 686, height: 796 }],
])('a long dialog fits into a window %i px wide', async (width, height, box) => {
  await page.setViewportSize({ width, height });
  await opener('long text').click();
  expect(await page.getByRole('dialog').boundingBox()).toMatchObject(box);
});
