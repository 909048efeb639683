import { expect, test } from 'vitest';
import { CloudStage } from '../cloud.fixture.ts';
import { Hands } from '../gestures/input.fixture.ts';
import { openCapturingBrowser } from '../suite.fixture.ts';
import { answerSaveDialog, canUndo, draw, isShown, openAnnotate } from './annotate.fixture.ts';

const stage = new CloudStage(openCapturingBrowser);

test('a double click on a button neither undoes the effect of the first click nor draws', async () => {
  const { screen, launcher, end } = await stage.startSignedIn();
  const page = await openAnnotate(screen, launcher);
  await draw(screen);
  await expect.poll(() => canUndo(page)).toBe(true);
  const clickTwice = async (button: string, answered: () => Promise<void>) => {
    const { x, y } = (await page.locator(button).boundingBox())!;
    await screen.mouse.move(x + 20, y + 20);
    for (const clickCount of [1, 2]) {
      await screen.mouse.down({ clickCount });
      await screen.mouse.up({ clickCount });
      if (clickCount === 1) await answered();
    }
  };
  await clickTwice('#button-pen', () => page.getByTestId('popup-contents').waitFor());
  await page.locator('[id="button-pen:option-lg"]').click();
  await clickTwice('#button-close', () => page.locator('.AnnotateConfirm').waitFor());
  await page.locator('.AnnotateConfirm').press('Escape');
  await clickTwice('#button-screenshot', () => page.locator('#button-screenshot').waitFor({ state: 'detached' }));
  await page.locator('.ScreenshotCropArea[data-loaded="true"]').waitFor();
  await screen.keyboard.press('Escape');
  await page.locator('#button-undo').click();
  await expect.poll(() => canUndo(page)).toBe(false);
  await end();
});

test('one finger can use the bar while another finger draws', async () => {
  const { screen, launcher, end } = await stage.startSignedIn();
  const page = await openAnnotate(screen, launcher);
  const hands = new Hands(screen, await screen.context().newCDPSession(screen));
  const middleOf = async (button: string) => {
    const { x, y, width, height } = (await page.locator(button).boundingBox())!;
    return [x + width / 2, y + height / 2] as const;
  };
  await hands.touch({ 1: [300, 200] });
  await hands.touch({ 2: await middleOf('#button-pencil') });
  await hands.lift(1, 2);
  await expect.poll(() => page.locator('#button-pencil').getAttribute('aria-pressed')).toBe('true');

  await hands.touch({ 1: [300, 200] });
  await hands.touch({ 2: await middleOf('#button-handle') });
  await hands.slide({ 2: [500, 400] });
  await hands.slide({ 1: [400, 100] });
  await hands.lift(1, 2);
  await expect.poll(() => page.locator('.dragging').count()).toBe(0);
  expect((await middleOf('#button-handle'))[1]).toBeCloseTo(400, -1);

  // In Arabic the handle is at the other end.
  await page.evaluate(() => {
    document.body.dir = 'rtl';
  });
  await screen.mouse.move(...(await middleOf('#button-handle')));
  await screen.mouse.down();
  await screen.mouse.move(1000, 300);
  await expect.poll(async () => Math.abs((await middleOf('#button-handle'))[0] - 1000)).toBeLessThan(10);
  await end();
});

test('colours are restored on another computer, and the question about unsaved ink can be turned off', async () => {
  const first = await stage.startSignedIn();
  const page = await openAnnotate(first.screen, first.launcher);
  const state = () => page.evaluate(() => localStorage.getItem('annotate-preferences-state'));
  await page.locator('#button-theme').click();
  await page.locator('#button-pen-color-two').click();
  await expect.poll(state).toContain('"isUnsent":true');
  await draw(first.screen);
  await expect.poll(() => canUndo(page)).toBe(true);
  await page.locator('#button-close').click();
  await page.locator('.AnnotateConfirm-modalFooter-doNotRemind').click();
  await page.locator('.AnnotateConfirm-modalFooter-button-dontSave').click();
  await expect.poll(state).not.toContain('isUnsent');

  await openAnnotate(first.screen, first.launcher);
  await draw(first.screen);
  await expect.poll(() => canUndo(page)).toBe(true);
  await page.locator('#button-close').click();
  await expect.poll(() => isShown(page)).toBe(false);
  await first.end();
  const collected = stage.cloud.requests('/mp/collect').map(({ body }) => String(body));
  expect(collected.join()).toContain('annotations_saved');

  const { screen, launcher, end } = await stage.startSignedIn();
  const other = await openAnnotate(screen, launcher);
  await expect.poll(() => other.locator('#button-pen-color-two').getAttribute('aria-pressed')).toBe('true');
  expect(await other.locator('.Controls.dark').count()).toBe(0);
  await end();
});

test('the bar can be moved and turned, and a tool selected, by keyboard alone', async () => {
  const { screen, launcher, end } = await stage.startSignedIn();
  const page = await openAnnotate(screen, launcher);
  const focused = () => page.evaluate(() => document.activeElement?.id);
  await page.getByRole('toolbar', { name: 'Annotate' }).locator('#button-handle').focus();
  // Only buttons that stay pressed have `aria-pressed`.
  expect(
    await page.locator('.ControlBar [aria-pressed]:not([id^=button-pen], #button-highlight, #button-eraser)').count(),
  ).toBe(0);
  await screen.keyboard.down('Space');
  for (let step = 0; step < 9; step += 1) await screen.keyboard.press('ArrowLeft');
  await page.getByTestId('rotate-indicator').waitFor();
  await screen.keyboard.up('Space');
  await page.locator('.movable-content.vertical').waitFor();
  await expect.poll(focused).toBe('button-handle');
  await screen.keyboard.press('ArrowDown');
  await screen.keyboard.press('ArrowDown');
  await expect.poll(focused).toBe('button-pencil');
  await screen.keyboard.press('Enter');
  await expect.poll(() => page.locator('#button-pencil').getAttribute('aria-pressed')).toBe('true');
  await screen.keyboard.press('Enter');
  await page.getByTestId('popup-contents').waitFor();
  await screen.keyboard.press('Escape');
  await expect.poll(focused).toBe('button-pencil');
  // Choosing an option closes the popup, and the focus returns to its button.
  for (const [button, option] of [
    ['button-pencil', 'option-lg'],
    ['button-pencil-color-four', 'option-#FFFFFF'],
  ] as const) {
    await page.locator(`#${button}`).press('Enter');
    await page.locator(`[id="${button}:${option}"]`).press('Enter');
    await expect.poll(focused).toBe(button);
  }

  // The arrow keys go around the three buttons of the dialog.
  await page.locator('#button-overflow').press('Enter');
  await page.locator('#button-screenshot').press('Enter');
  await page.locator('.ScreenshotCropArea[data-loaded="true"]').waitFor();
  const label = () => page.evaluate(() => document.activeElement?.textContent);
  const first = await label();
  await screen.keyboard.press('ArrowDown');
  expect(await label()).not.toBe(first);
  await screen.keyboard.press('ArrowDown');
  await screen.keyboard.press('ArrowDown');
  expect(await label()).toBe(first);
  await screen.keyboard.press('Escape');
  await expect.poll(focused).toBe('button-overflow');
  await end();
});

test('screen readers are told what a key deletes, undoes, redoes, chooses and saves', async () => {
  const { screen, launcher, end } = await stage.startSignedIn();
  const page = await openAnnotate(screen, launcher);
  const isTold = (text: string) => page.getByRole('status').getByText(text, { exact: true }).waitFor();
  const button = (name: string) => page.getByRole('button', { name, exact: true });
  await draw(screen);
  await expect.poll(() => canUndo(page)).toBe(true);
  await button('Undo').press('Enter');
  await isTold('Deleted: Drawing');
  await button('Redo').press('Enter');
  await isTold('Back: Drawing');
  await draw(screen, 300);
  await page.getByText('Back: Drawing').waitFor({ state: 'detached' });
  await button('Delete all').press('Enter');
  await isTold('Deleted: 2 drawings');

  // The focus returns to the button, whose description names the choice.
  const description = (name: string) => button(name).getAttribute('aria-description');
  await button('Pen').press('Enter');
  await button('Large').press('Enter');
  await expect.poll(() => description('Pen')).toBe('Large');
  await button('Color two').press('Enter');
  await button('Color two').press('Enter');
  await button('Purple').press('Enter');
  await expect.poll(() => description('Color two')).toBe('Purple');

  await button('Image capture').press('Enter');
  await page.locator('.ScreenshotCropArea[data-loaded="true"]').waitFor();
  await button('Save As').press('Enter');
  await answerSaveDialog(screen, 'Save');
  await isTold('Picture saved');
  await end();
});
