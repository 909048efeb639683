/*
 * Goes through the navigation of a narrow portal page with the keyboard: opens the list, moves to
 * another row and chooses it, which closes the list and puts the row's name in the bar.
 */
import { afterAll, beforeAll, expect, test } from 'vitest';
import { type Gallery, startGallery } from './gallery.fixture.ts';

let gallery: Gallery;
beforeAll(async () => {
  gallery = await startGallery();
});
afterAll(() => gallery?.close());

test('the navigation of a narrow page works by keyboard alone', async () => {
  const page = await gallery.open('ltr', { path: 'portal/index.html', only: 'nav-narrow', width: 414 });
  const bar = page.locator('#mobile-nav');
  const rows = page.locator('#devices');
  expect([await bar.textContent(), await rows.isVisible()]).toEqual(['Online', false]);
  for (const key of ['Tab', 'Enter', 'Tab', 'ArrowDown']) {
    await page.keyboard.press(key);
    // The rows must be visible before the next Tab, which has to move into them.
    if (key === 'Enter') await rows.waitFor();
  }
  expect(await page.evaluate(() => document.activeElement?.id)).toBe('groups');
  await page.keyboard.press('Enter');
  await rows.waitFor({ state: 'hidden' });
  expect(await bar.textContent()).toBe('Groups');
});
