/*
 * Checks that an overlay and its remote control, two windows on one page, follow each other in
 * both directions. The test remembers the colour of one point in the window that should follow,
 * drags in the other window and polls until that colour differs. The way back starts where the
 * first drag ended, so the two steps can't be swapped.
 */
import type { Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { type Gallery, startGallery } from './gallery.fixture.ts';

let gallery: Gallery;
beforeAll(async () => {
  gallery = await startGallery();
});
afterAll(() => gallery?.close());

type Place = readonly [x: number, y: number];

/** Drags inside one of the windows. Places are shares of its size. */
async function drag(page: Page, title: string, from: Place, to: Place): Promise<void> {
  // The match must be exact, because the title of the remote control contains the title of the
  // overlay.
  const box = (await page.getByTitle(title, { exact: true }).boundingBox())!;
  // In a window 800 by 400 at (20, 30), the place [0.5, 0.1] becomes the point (420, 70).
  const place = ([x, y]: Place) => [box.x + x * box.width, box.y + y * box.height] as const;
  await page.mouse.move(...place(from));
  await page.mouse.down();
  await page.mouse.move(...place(to), { steps: 5 });
  await page.mouse.up();
}

/** Remembers the colour at a place in a window, and returns a function that tells whether it has changed. */
async function watch(page: Page, screen: string, [x, y]: Place): Promise<() => Promise<boolean>> {
  // The equals sign keeps the two windows apart: "=revealer" is not the end of an address that
  // ends with "=revealer-remote".
  const frame = page.frames().find((each) => each.url().endsWith(`=${screen}`))!;
  const read = () =>
    frame.evaluate(
      ([x, y]) => {
        const canvas = document.querySelector('canvas')!;
        // Uses the canvas's own pixel count, which can differ from its size on the page. The
        // joined channels can be compared as one string.
        return canvas
          .getContext('2d')!
          .getImageData(x! * canvas.width, y! * canvas.height, 1, 1)
          .data.join();
      },
      [x, y],
    );
  // The first colour is read before the function is returned, so callers must await watch before
  // they drag.
  const before = await read();
  return async () => (await read()) !== before;
}

test.each<[string, string, { from: Place; to: Place; seenAt: Place }[]]>([
  [
    'Revealer',
    'revealer',
    [
      { from: [0.5, 0.1], to: [0.5, 0.7], seenAt: [0.5, 0.3] },
      { from: [0.5, 0.7], to: [0.5, 0.4], seenAt: [0.5, 0.5] },
    ],
  ],
  [
    'Spotlight',
    'spotlight',
    [
      { from: [0.5, 0.5], to: [0.25, 0.3], seenAt: [0.25, 0.3] },
      { from: [0.25, 0.3], to: [0.7, 0.6], seenAt: [0.7, 0.6] },
    ],
  ],
])("the %s and its remote control show each other's movements", async (title, screen, [there, back]) => {
  const page = await gallery.open('ltr', { path: 'overlays/index.html' });
  const remoteTitle = `Remote control of the ${title}`;
  // The canvas of the remote control must exist before watch reads from it.
  await page.frameLocator(`[title="${remoteTitle}"]`).locator('canvas').waitFor();

  const hasRemoteChanged = await watch(page, `${screen}-remote`, there!.seenAt);
  await drag(page, title, there!.from, there!.to);
  // The other window may follow with a delay, so the colour is read again until it differs.
  await expect.poll(hasRemoteChanged).toBe(true);

  const hasOverlayChanged = await watch(page, screen, back!.seenAt);
  await drag(page, remoteTitle, back!.from, back!.to);
  await expect.poll(hasOverlayChanged).toBe(true);
  await page.close();
});
