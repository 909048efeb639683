/*
 * Runs several browser pages against one shared board and checks when photos travel between them
 * and whether they still arrive after sharing ends. Photos are told apart by the colour in their
 * middle, and downloads are counted from the browser's own resource timings. Throttling keeps a
 * transfer unfinished long enough for a test to stop sharing, reload or switch boards meanwhile.
 */
import { readFileSync } from 'node:fs';
import type { Page } from 'playwright-core';
import { expect, test } from 'vitest';
import { readProjectFile } from '#platform/engine/file';
import { chooseInMenu, isSaved } from './boards.fixture.ts';
import { drop } from './files.fixture.ts';
import { colorAt, joinBoard, openShareMenu, PageStage, startSharing } from './page.fixture.ts';
import { boardOfPhotos, photoOf } from './photos.fixture.ts';

const stage = new PageStage();
const colors = ['#c02040', '#20a040', '#2040c0', '#c0a020', '#20a0a0', '#a020a0'];

/** Opens a board with a photo on each slide. */
async function openPhotos(page: Page): Promise<void> {
  // Side 500 makes about 750,000 bytes for each photo, so all six come to about 4.5 MB.
  const { name, bytes } = await boardOfPhotos(colors, 500);
  await chooseInMenu(page, 'Open …');
  // The wait has to start before the click, or the event could fire with nobody listening.
  const chooser = page.waitForEvent('filechooser');
  await page.getByRole('button', { name: 'Open a file …' }).click();
  await (await chooser).setFiles({ name, mimeType: '', buffer: Buffer.from(bytes) });
  await shows(page, 0);
}

/**
 * Polls, because a photo may appear some time after the slide does. The point has to fall into the
 * plain middle, since the noise around it matches no expected colour.
 */
const shows = (page: Page, slide: number) => expect.poll(() => colorAt(page, [750, 400])).toBe(colors[slide]);

/** How many photos a page has downloaded from the room. */
const countLoaded = (page: Page) =>
  page.evaluate(() => {
    // These entries belong to the current document, so a reload starts the count again from zero.
    const entries = performance.getEntriesByType('resource') as PerformanceResourceTiming[];
    // Entries without a body, such as failed requests, have size 0 and don't count.
    return entries.filter(({ name, decodedBodySize }) => name.includes('/files/') && decodedBodySize > 0).length;
  });

/** Lets a page download so many bytes per second. Returns a function that changes it. */
async function slowDown(page: Page, speed: number): Promise<(speed: number) => Promise<unknown>> {
  // Throttling goes through the DevTools protocol, so this needs a Chromium browser.
  const session = await page.context().newCDPSession(page);
  const change = (downloadThroughput: number) => {
    // Throughput is in bytes per second, and -1 lifts the limit.
    const line = { offline: false, latency: 0, downloadThroughput, uploadThroughput: -1 };
    return session.send('Network.emulateNetworkConditions', line);
  };
  await change(speed);
  return change;
}

test('a pupil’s phone loads the photos that he looks at, and all others only for his copy', async () => {
  const [ada, ben, cem] = [await stage.open(), await stage.open(), await stage.open()];
  await openPhotos(ada);
  const code = await startSharing(ada);
  await joinBoard(ben, code, 'Ben');
  await joinBoard(cem, code, 'Cem');
  await shows(ben, 0);
  // Two of the six photos are expected, so a page that fetched the whole board up front would fail
  // here.
  await expect.poll(() => countLoaded(ben)).toBe(2);
  // The photos of the next slides would come at once if anything asked for them.
  await ben.waitForTimeout(1000);
  expect(await countLoaded(ben)).toBe(2);

  // A file that he saves has all of them. Without a connection he hears that it doesn't.
  const saveFile = async () => {
    const download = cem.waitForEvent('download');
    await chooseInMenu(cem, 'Save as file …');
    const { files } = await readProjectFile(new Blob([readFileSync(await (await download).path())]));
    return files.size;
  };
  await cem.context().setOffline(true);
  // Offline, the saved file can hold only what the page already had, which is two photos.
  expect(await saveFile()).toBe(2);
  await cem.getByRole('alert').getByText('Some pictures are still missing').waitFor();
  await cem.context().setOffline(false);
  expect(await saveFile()).toBe(colors.length);

  await ada.getByRole('button', { name: 'Stop sharing the board' }).click();
  const end = ben.getByRole('alertdialog', { name: 'Sharing has ended' });
  await end.waitFor();
  // The end of sharing alone must not fetch the rest; that waits until he keeps a copy.
  expect(await countLoaded(ben)).toBe(2);
  await ben.reload();
  await end.waitFor();
  // At this speed one photo takes almost two seconds, and the four that he hasn't loaded take
  // about 7.5. That leaves time to see the message and to reload in the middle of the copying.
  await slowDown(ben, 400_000);
  await end.getByRole('button', { name: 'Keep a copy' }).click();
  const isMissing = ben.getByRole('status').getByText('Some pictures are still missing');
  await isMissing.waitFor();
  // The one that he wants to see comes first.
  await ben.reload();
  // Seeing the message again after the reload shows that the copy was still incomplete, so the
  // reload really interrupted it.
  await isMissing.waitFor();
  await isSaved(ben);
  // From here on nothing can be fetched, so every colour below has to come from what his browser
  // has kept.
  await ben.context().setOffline(true);
  for (const slide of colors.keys()) {
    if (slide > 0) await ben.getByRole('button', { name: 'Next slide' }).click();
    await shows(ben, slide);
  }
  for (const page of [ada, ben, cem]) await page.context().close();
});

test('a photo that a pupil adds last reaches his teacher’s board, even if she doesn’t wait for it', async () => {
  const [ada, ben] = [await stage.open(), await stage.open()];
  await joinBoard(ben, await startSharing(ada), 'Ben');
  // Side 400 makes about 480,000 bytes, which take some 24 seconds at this speed. The photo is
  // thus still on its way when she stops sharing.
  const setSpeed = await slowDown(ada, 20_000);
  await drop(ben, [{ name: 'frog.png', bytes: photoOf(colors[0]!, 400) }]);
  await shows(ben, 0);
  await ada.getByRole('button', { name: 'Stop sharing the board' }).click();
  await ada.getByRole('button', { name: 'Don’t wait' }).click();
  await ada.getByRole('status').getByText('Some pictures are still missing').waitFor();
  // The limit goes only after the message has shown that the photo was missing, so the test can't
  // pass through an early arrival.
  await setSpeed(-1);
  await isSaved(ada);
  await shows(ada, 0);
  for (const page of [ada, ben]) await page.context().close();
});

test('a photo that is still coming when the teacher of a class opens another board gets to the first one', async () => {
  const [ada, ben] = [await stage.open(), await stage.open()];
  await joinBoard(ben, await startSharing(ada), 'Ben');
  const setSpeed = await slowDown(ada, 20_000);
  await drop(ben, [{ name: 'frog.png', bytes: photoOf(colors[0]!, 400) }]);
  // Her board has to be saved before she leaves it, while the slow photo is still coming.
  await isSaved(ada);
  await chooseInMenu(ada, 'New board');
  await openShareMenu(ada);
  await ada.getByRole('button', { name: 'Stop sharing the board' }).click();
  await ben.getByRole('alertdialog', { name: 'Sharing has ended' }).waitFor();
  // Full speed returns only once sharing has ended for him too, so the photo has to finish while
  // she has the other board open or after she returns.
  await setSpeed(-1);
  await chooseInMenu(ada, 'Open …');
  await ada.getByRole('list', { name: 'Your boards' }).getByRole('listitem').getByRole('button').first().click();
  // The colour proves both that the first board was opened again and that its photo arrived.
  await shows(ada, 0);
  for (const page of [ada, ben]) await page.context().close();
});
