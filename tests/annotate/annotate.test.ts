import { readdirSync, readFileSync, rmSync } from 'node:fs';
import { join } from 'node:path';
import type { Frame, Page } from 'playwright-core';
import { expect, test } from 'vitest';
import { CloudStage } from '../cloud.fixture.ts';
import { Hands } from '../gestures/input.fixture.ts';
import { frameAt, newUserData } from '../suite.fixture.ts';

const stage = new CloudStage();

const soon = <Seen>(look: () => Seen) => expect.poll(look, { timeout: 20_000 });

async function openAnnotate(screen: Page, launcher: Frame): Promise<Frame> {
  const isMenuOpen = () => launcher.locator('.MenuContainer.interactive').count();
  if (!(await isMenuOpen())) {
    await screen.getByRole('button', { name: 'Quilvane Tessaro', exact: true }).last().click();
  }
  await launcher.locator('#AppAnnotate').click();
  const page = await frameAt(screen, 'index.html#/annotate');
  await page.locator('#button-pen').waitFor();
  return page;
}

/** Whether the window of a page is to be seen. */
async function isShown(page: Frame): Promise<boolean> {
  const frame = await page.frameElement();
  return frame.evaluate((element) => (element as Element).closest('section')?.ariaHidden === 'false');
}

async function draw(screen: Page, y = 200): Promise<void> {
  await screen.mouse.move(300, y);
  await screen.mouse.down();
  await screen.mouse.move(900, y + 50, { steps: 8 });
  await screen.mouse.up();
}

/** Whether a button's icon can be told from the bar that it stands on. */
const standsOut = (page: Frame, button: string) =>
  page.locator(`${button} .ControlIcon`).evaluate((icon) => {
    const colorOf = (element: Element) => getComputedStyle(element).backgroundColor;
    return colorOf(icon) !== colorOf(icon.closest('.ControlBar, #mini-bar')!);
  });

const canUndo = (page: Frame) => page.locator('#button-undo').getAttribute('aria-disabled');

test('ink is never lost by accident on the way to a file', async () => {
  const userData = newUserData();
  const { screen, end } = await stage.start([], userData);
  const launcher = await stage.signIn(screen);
  const page = await openAnnotate(screen, launcher);
  await draw(screen);
  await soon(() => canUndo(page)).toBe('false');

  // Escape leads back to the ink: from the question, and from the picture.
  await page.locator('#button-close').click();
  await page.locator('.AnnotateConfirm').press('Escape');
  await page.locator('.AnnotateConfirm').waitFor({ state: 'detached' });
  await page.locator('#button-close').click();
  await page.locator('.AnnotateConfirm-modalFooter-button-save').click();
  await page.locator('.ScreenshotCropArea[data-loaded="true"]').waitFor();
  await screen.keyboard.press('Escape');
  await page.locator('#button-close').waitFor();
  expect(await canUndo(page)).toBe('false');

  // A save that is called off leaves the picture.
  await page.locator('#button-close').click();
  await page.locator('.AnnotateConfirm-modalFooter-button-save').click();
  await page.locator('.ScreenshotCropArea[data-loaded="true"]').waitFor();
  await page.getByRole('button', { name: 'Save As' }).click();
  await screen.getByRole('dialog').getByRole('button', { name: 'Cancel' }).click();
  // So does one that fails, and she is told.
  await page.getByRole('button', { name: 'Save As' }).click();
  await screen.getByRole('dialog').getByLabel('Name').fill('a'.repeat(300));
  await screen.getByRole('dialog').getByRole('button', { name: 'Save' }).click();
  await page.locator('#clipboard-notification').press('Escape');
  await page.getByRole('button', { name: 'Save As' }).click();
  await screen.getByRole('dialog').getByRole('button', { name: 'Save' }).click();
  await soon(() => isShown(page)).toBe(false);
  const [file] = readdirSync(userData, { recursive: true, encoding: 'utf8' }).filter((name) =>
    name.endsWith('annotation.png'),
  );
  expect(readFileSync(join(userData, file!)).subarray(1, 4).toString()).toBe('PNG');

  // And the next layer is clear.
  const again = await openAnnotate(screen, launcher);
  expect(await canUndo(again)).toBe('true');
  await again.locator('#button-close').click();
  await soon(() => isShown(page)).toBe(false);
  await end();
  // Ink that was saved is not counted as closed.
  const events = stage.cloud.requests('/mp/collect').map(({ body }) => String(body));
  expect(events.join().match(/close_annotate/g)).toHaveLength(1);
  rmSync(userData, { recursive: true, force: true });
});

test('an engine that does not start never keeps the screen', async () => {
  const { screen, end } = await stage.start();
  const starts: (() => Promise<void>)[] = [];
  await screen.route(/\/engine-.*\.js$/, async (route) => {
    starts.push(() => route.abort());
    if (starts.length > 2) await route.continue();
  });
  const launcher = await stage.signIn(screen);
  await launcher.locator('#AppAnnotate').click();
  const page = await frameAt(screen, 'index.html#/annotate');
  const open = async () => {
    await screen.getByRole('button', { name: 'Quilvane Tessaro', exact: true }).last().click();
    await launcher.locator('#AppAnnotate').click();
  };
  // It neither comes nor fails: there is no bar yet.
  await soon(() => isShown(page)).toBe(true);
  await soon(() => page.evaluate(() => document.hasFocus())).toBe(true);
  await screen.keyboard.press('Escape');
  await soon(() => isShown(page)).toBe(false);

  await open();
  await soon(() => starts.length).toBe(2);
  await starts[1]!();
  await page.locator('#annotate-failure-modal').getByRole('button').click();
  await soon(() => isShown(page)).toBe(false);

  await open();
  await page.locator('#button-pen').waitFor();
  await end();
});

test.each(['win32', 'darwin'])('%s: her ink waits behind the mini bar', async (platform) => {
  const { screen, end } = await stage.start([`--as=${platform}`]);
  const launcher = await stage.signIn(screen);
  // In a contrast theme too.
  await screen.emulateMedia({ forcedColors: 'active' });
  const page = await openAnnotate(screen, launcher);
  expect(await standsOut(page, '#button-close')).toBe(true);
  await draw(screen);
  await soon(() => canUndo(page)).toBe('false');
  await page.locator('#button-visibility-hide').click();
  const miniBar = await frameAt(screen, '#/annotate-mini-bar');
  const focused = () => miniBar.evaluate(() => document.hasFocus() && document.activeElement?.id);
  await soon(focused).toBe('eye-button');
  expect(await standsOut(miniBar, '#eye-button')).toBe(true);

  // Meanwhile the launcher opens and closes as ever.
  await screen.getByRole('button', { name: 'Quilvane Tessaro', exact: true }).last().click();
  await launcher.locator('.UtilityBelt.open').waitFor();
  await launcher.locator('#AppMore').press('Escape');
  await soon(focused).toBe('eye-button');
  // Not awaited: the bar goes while the key is still down, and a page that is gone never confirms it.
  screen.keyboard.press('Enter').catch(() => {});
  await page.locator('#button-undo').waitFor();
  expect(await canUndo(page)).toBe('false');
  await end();
});

test('who quits is asked about the ink that she has hidden, and the suite ends once it is saved', async () => {
  const { suite, screen, end } = await stage.start();
  const launcher = await stage.signIn(screen);
  const page = await openAnnotate(screen, launcher);
  const quit = async () => {
    await screen.getByRole('button', { name: 'Quilvane Tessaro', exact: true }).last().click({ button: 'right' });
    await screen.getByRole('menuitem', { name: 'Close' }).click();
  };
  await draw(screen);
  await soon(() => canUndo(page)).toBe('false');
  await page.locator('#button-visibility-hide').click();
  await frameAt(screen, 'mini-bar');
  await quit();
  await page.locator('.AnnotateConfirm').press('Escape');

  // She stays, and closing Annotate later is no more than that.
  await page.locator('#button-close').click();
  await page.locator('.AnnotateConfirm-modalFooter-button-dontSave').click();
  await soon(() => isShown(page)).toBe(false);
  await openAnnotate(screen, launcher);
  await draw(screen);
  await soon(() => canUndo(page)).toBe('false');
  await quit();
  await page.locator('.AnnotateConfirm').waitFor();
  await quit();
  await page.locator('.AnnotateConfirm-modalFooter-button-save').click();
  await page.locator('.ScreenshotCropArea[data-loaded="true"]').waitFor();
  await page.getByRole('button', { name: 'Save As' }).click();
  await screen.getByRole('dialog').getByRole('button', { name: 'Save' }).click();
  expect(await suite.ended).toBe(0);
  await end();
});

test('ink in a window that was closed through the system is there again, and asked about at a quit', async () => {
  const { suite, screen, end } = await stage.start(['--as=darwin']);
  const launcher = await stage.signIn(screen);
  const page = await openAnnotate(screen, launcher);
  const closeWindow = async () => {
    await soon(() => canUndo(page)).toBe('false');
    await screen.keyboard.press('Meta+W');
    await soon(() => isShown(page)).toBe(false);
  };
  await draw(screen);
  await closeWindow();
  await openAnnotate(screen, launcher);
  await closeWindow();
  await screen.getByRole('button', { name: 'Quilvane Tessaro', exact: true }).last().click({ button: 'right' });
  await screen.getByRole('menuitem', { name: /^Quit/ }).click();
  await page.locator('.AnnotateConfirm-modalFooter-button-dontSave').click();
  expect(await suite.ended).toBe(0);
  await end();
});

test('a double click neither undoes what the first click has done nor draws', async () => {
  const { screen, end } = await stage.start();
  const launcher = await stage.signIn(screen);
  const page = await openAnnotate(screen, launcher);
  await draw(screen);
  await soon(() => canUndo(page)).toBe('false');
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
  await soon(() => canUndo(page)).toBe('true');
  await end();
});

test('strokes under a hand end when the sheet goes, and are asked about like all others', async () => {
  const { screen, end } = await stage.start();
  const launcher = await stage.signIn(screen);
  const page = await openAnnotate(screen, launcher);
  const hold = async (y: number) => {
    await screen.mouse.move(300, y);
    await screen.mouse.down();
    await screen.mouse.move(600, y + 50, { steps: 8 });
  };
  await hold(100);
  await page.locator('#button-close').press('Enter');
  await page.locator('.AnnotateConfirm').press('Escape');
  await screen.mouse.up();

  // Hidden in the middle of a stroke, the sheet never hears the hand lift.
  await hold(200);
  await page.locator('#button-visibility-hide').press('Enter');
  await soon(() => isShown(page)).toBe(false);
  await screen.mouse.up();
  await (await frameAt(screen, '#/annotate-mini-bar')).locator('#eye-button').click();
  await page.locator('#button-undo').waitFor();
  await draw(screen, 300);
  for (const isLast of ['false', 'false', 'true']) {
    await page.locator('#button-undo').click();
    await soon(() => canUndo(page)).toBe(isLast);
  }
  await end();
});

test('the bar obeys one finger while another draws', async () => {
  const { screen, end } = await stage.start();
  const launcher = await stage.signIn(screen);
  const page = await openAnnotate(screen, launcher);
  const hands = new Hands(screen, await screen.context().newCDPSession(screen));
  const middleOf = async (button: string) => {
    const { x, y, width, height } = (await page.locator(button).boundingBox())!;
    return [x + width / 2, y + height / 2] as const;
  };
  await hands.touch({ 1: [300, 200] });
  await hands.touch({ 2: await middleOf('#button-pencil') });
  await hands.lift(1, 2);
  await soon(() => page.locator('#button-pencil').getAttribute('aria-pressed')).toBe('true');

  await hands.touch({ 1: [300, 200] });
  await hands.touch({ 2: await middleOf('#button-handle') });
  await hands.slide({ 2: [500, 400] });
  await hands.slide({ 1: [400, 100] });
  await hands.lift(1, 2);
  await soon(() => page.locator('.dragging').count()).toBe(0);
  expect((await middleOf('#button-handle'))[1]).toBeCloseTo(400, -1);

  // In Arabic the handle is at the other end.
  await page.evaluate(() => {
    document.body.dir = 'rtl';
  });
  await screen.mouse.move(...(await middleOf('#button-handle')));
  await screen.mouse.down();
  await screen.mouse.move(1000, 300);
  await soon(async () => Math.abs((await middleOf('#button-handle'))[0] - 1000)).toBeLessThan(10);
  await end();
});

test('her colours are there on another computer, and she is asked no more than she likes', async () => {
  const first = await stage.start();
  const launcher = await stage.signIn(first.screen);
  const page = await openAnnotate(first.screen, launcher);
  const state = () => page.evaluate(() => localStorage.getItem('annotate-preferences-state'));
  await page.locator('#button-theme').click();
  await page.locator('#button-pen-color-two').click();
  await soon(state).toContain('"isUnsent":true');
  await draw(first.screen);
  await soon(() => canUndo(page)).toBe('false');
  await page.locator('#button-close').click();
  await page.locator('.AnnotateConfirm-modalFooter-doNotRemind').click();
  await page.locator('.AnnotateConfirm-modalFooter-button-dontSave').click();
  await soon(state).not.toContain('isUnsent');

  await openAnnotate(first.screen, launcher);
  await draw(first.screen);
  await soon(() => canUndo(page)).toBe('false');
  await page.locator('#button-close').click();
  await soon(() => isShown(page)).toBe(false);
  await first.end();

  const { screen, end } = await stage.start();
  const other = await openAnnotate(screen, await stage.signIn(screen));
  await soon(() => other.locator('#button-pen-color-two').getAttribute('aria-pressed')).toBe('true');
  expect(await other.locator('.Controls.dark').count()).toBe(0);
  await end();
});

test('by keyboard alone: the bar is moved and turned, and a tool is taken up', async () => {
  const { screen, end } = await stage.start();
  const page = await openAnnotate(screen, await stage.signIn(screen));
  const focused = () => page.evaluate(() => document.activeElement?.id);
  await page.getByRole('toolbar', { name: 'Annotate' }).locator('#button-handle').focus();
  // Only what stays pressed is heard as a toggle.
  expect(
    await page.locator('.ControlBar [aria-pressed]:not([id^=button-pen], #button-highlight, #button-eraser)').count(),
  ).toBe(0);
  await screen.keyboard.down('Space');
  for (let step = 0; step < 9; step += 1) await screen.keyboard.press('ArrowLeft');
  await page.getByTestId('rotate-indicator').waitFor();
  await screen.keyboard.up('Space');
  await page.locator('.movable-content.vertical').waitFor();
  await soon(focused).toBe('button-handle');
  await screen.keyboard.press('ArrowDown');
  await screen.keyboard.press('ArrowDown');
  await soon(focused).toBe('button-pencil');
  await screen.keyboard.press('Enter');
  await soon(() => page.locator('#button-pencil').getAttribute('aria-pressed')).toBe('true');
  await screen.keyboard.press('Enter');
  await page.getByTestId('popup-contents').waitFor();
  await screen.keyboard.press('Escape');
  await soon(focused).toBe('button-pencil');
  // What she chooses in a popup goes with it, and the focus back to the button.
  for (const [button, option] of [
    ['button-pencil', 'option-lg'],
    ['button-pencil-color-four', 'option-#FFFFFF'],
  ] as const) {
    await page.locator(`#${button}`).press('Enter');
    await page.locator(`[id="${button}:${option}"]`).press('Enter');
    await soon(focused).toBe(button);
  }

  // Round the three buttons of the picture's dialog, and back to the first.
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
  await soon(focused).toBe('button-overflow');
  await end();
});
