import { expect, test } from 'vitest';
import { CloudStage } from './cloud.fixture.ts';
import { bringForward, frameAt, openCapturingBrowser } from './suite.fixture.ts';

const stage = new CloudStage(openCapturingBrowser);

test('the whiteboard shows the window chosen in the picker until sharing is stopped', async () => {
  const { screen, end } = await stage.start();
  const signin = await frameAt(screen, '#/signin');
  await signin.getByRole('button', { name: 'Open Dorideruzu' }).waitFor();
  await screen.locator('.start').click();
  await screen.getByText('Open Notes').click();
  await bringForward(screen, 'Quilvane Tessaro');
  await signin.getByRole('button', { name: 'Open Dorideruzu' }).click();
  const board = await frameAt(screen, '//whiteboard.');
  // Twice, as people do when nothing is there at once: it is one question all the same.
  await board.getByRole('button', { name: 'Share screen' }).dblclick();
  const picker = await frameAt(screen, 'ztscreenpicker');
  const hasKeyboard = () => picker.evaluate(() => document.hasFocus());
  await expect.poll(hasKeyboard, { timeout: 20_000 }).toBe(true);
  const notes = picker.getByRole('option', { name: 'Notes' });
  expect(
    await notes
      .locator('img')
      .first()
      .evaluate((image) => (image as HTMLImageElement).naturalWidth),
  ).toBeGreaterThan(50);
  // The picker goes with the press, so nothing of it may be waited for.
  const { x, y } = (await notes.boundingBox())!;
  await screen.mouse.click(x + 20, y + 20);
  const width = () => board.locator('video').evaluate((video) => (video as HTMLVideoElement).videoWidth);
  await expect.poll(width, { timeout: 20_000 }).toBe(800);
  await board.getByRole('button', { name: 'Stop sharing' }).click();
  await board.getByRole('button', { name: 'Share screen' }).waitFor();
  await end();
});
