import { rmSync } from 'node:fs';
import type { Page } from 'playwright-core';
import { expect, test } from 'vitest';
import type { BridgedWindow } from '#bridge';
import { canUndo, draw, isShown, openAnnotate } from '../annotate/annotate.fixture.ts';
import { CloudStage, routes } from '../cloud.fixture.ts';
import { bringForward, frameAt, newUserData, startAgain, whenDrawn } from '../suite.fixture.ts';

const stage = new CloudStage();

/** The position of the sign-in window, or undefined while it is hidden. */
function place(screen: Page): Promise<number[] | undefined> {
  return screen.evaluate(() => {
    const window = document.querySelector<HTMLElement>('section[aria-label="Quilvane Tessaro"][aria-hidden="false"]');
    return window ? [Number.parseInt(window.style.left, 10), Number.parseInt(window.style.top, 10)] : undefined;
  });
}

const teacher = () => stage.cloud.users[0]!;

test('a teacher stays signed in after a restart, and can sign out in the suite or elsewhere', async () => {
  const userData = newUserData();
  const first = await stage.start([], userData);
  await stage.signIn(first.screen);
  await first.end();

  const { screen, end } = await stage.start([], userData);
  await expect.poll(() => routes(screen)).toEqual(['/']);
  const token = await stage.cloud.signOutTokenFor(teacher());
  await startAgain(userData, [`vad.oririrazerezi.tessaro://logout?sign_out_jwt=${token}`]);
  await expect.poll(() => routes(screen)).toEqual(['/signin']);

  await stage.signIn(screen);
  await stage.signOut(screen);
  await end();
  rmSync(userData, { recursive: true, force: true });
});

test('after sign-in, the bar opens even if its page loads slowly and the browser has the focus', async () => {
  const { screen, end } = await stage.start(['--as=win32', '--displays=1280x800']);
  await screen.context().route(/menu-route/, async (route) => {
    await new Promise((resolve) => setTimeout(resolve, 3000));
    await route.continue();
  });
  await (await frameAt(screen, '#/signin')).getByRole('link', { name: 'Terms of Use' }).click();
  const terms = screen.locator('.window .title', { hasText: 'www.' });
  await terms.waitFor();
  await bringForward(screen, 'Quilvane Tessaro');
  const menu = await stage.signIn(screen);
  await menu.waitForLoadState('load');
  await terms.click();
  await menu.locator('#AppAnnotate').waitFor();
  // Minimizing a window takes this long.
  await screen.waitForTimeout(500);
  await menu.locator('#AppAnnotate').click();
  await (await frameAt(screen, '#/annotate')).locator('#button-pen').waitFor();
  await end();
});

test('signing out asks about hidden ink, and continues after the answer', async () => {
  const { screen, end } = await stage.start();
  const menu = await stage.signIn(screen);
  const annotate = await openAnnotate(screen, menu);
  await draw(screen);
  await expect.poll(() => canUndo(annotate)).toBe(true);
  await annotate.locator('#button-visibility-hide').click();
  await frameAt(screen, 'mini-bar');

  const signedOut = stage.signOut(screen);
  await expect.poll(() => annotate.locator('.AnnotateConfirm :focus').allTextContents()).toEqual(['Cancel']);
  const dontSave = annotate.locator('.AnnotateConfirm-modalFooter-button-dontSave');
  // The click closes the page, so a real one would never be confirmed.
  await dontSave.evaluate((button: HTMLElement) => void setTimeout(() => button.click()));
  await signedOut;
  await end();
});

test('until a signed-out teacher has decided about her ink, nobody else can use her windows', async () => {
  const { screen, launcher, end } = await stage.startSignedIn(['--displays=1000x700,1000x700'], undefined, {
    viewport: { width: 2000, height: 700 },
  });
  await launcher.locator('#AppTimer').click();
  const timer = await frameAt(screen, '/timer.html');
  await timer.locator('#controlbar-add').waitFor();
  // Annotate covers the display on which the Timer has opened.
  const title = (await screen.locator('section[aria-label="Timer"] .title').boundingBox())!;
  const away = title.x < 1000 ? 1000 : -1000;
  await screen.mouse.move(title.x, title.y);
  await screen.mouse.down();
  await screen.mouse.move(title.x + away, title.y, { steps: 5 });
  await screen.mouse.up();
  await launcher.evaluate(() => (window as BridgedWindow).deskhost?.openAnnotate());
  const annotate = await frameAt(screen, '#/annotate');
  await annotate.locator('#button-pen').waitFor();
  await expect.poll(() => isShown(annotate)).toBe(true);
  await whenDrawn(screen);
  await screen.mouse.move(title.x, 200);
  await screen.mouse.down();
  await screen.mouse.move(title.x, 400, { steps: 5 });
  await screen.mouse.up();
  await expect.poll(() => canUndo(annotate)).toBe(true);

  const signedOut = stage.signOut(screen);
  const choose = (answer: string) => annotate.locator(`.AnnotateConfirm-modalFooter-button-${answer}`);
  await choose('cancel').click();
  await timer.evaluate(() => {
    for (const type of ['pointerdown', 'keydown']) addEventListener(type, () => document.body.append('used'), true);
  });
  await screen.mouse.click(title.x + away, 350);
  await screen.keyboard.press('Space');
  await annotate.locator('#button-visibility-hide').click();
  await choose('cancel').waitFor();
  expect(await timer.locator('body').textContent()).not.toContain('used');
  await choose('dontSave').evaluate((button: HTMLElement) => void setTimeout(() => button.click()));
  await signedOut;
  await end();
});

test('the production build can sign in at the local cloud if started with that option', async () => {
  const { screen, end } = await stage.start(['--production', '--local-cloud']);
  await stage.signIn(screen);
  await end();
});

test.each([
  ['darwin', 'Dock'],
  ['win32', 'Taskbar'],
])(
  '%s: the sign-in window is centred, can be opened again from the %s, and moves to a new display',
  async (system, bar) => {
    const { screen, end } = await stage.start([`--as=${system}`, '--displays=1280x800']);
    await expect.poll(() => place(screen)).toBeDefined();
    const middle = await place(screen);
    expect(middle?.[0]).toBe(160);
    const press = (name: string, role: 'button' | 'menuitem' = 'button') => screen.getByRole(role, { name }).click();
    await press('Close');
    await expect.poll(() => place(screen)).toBeUndefined();
    await screen.getByRole('navigation', { name: bar }).getByRole('button', { name: 'Tessaro', exact: true }).click();
    await expect.poll(() => place(screen)).toEqual(middle);
    await press('Displays and power');
    await press('Add a display', 'menuitem');
    await press('1280 × 720', 'menuitem');
    await expect.poll(async () => (await place(screen))?.[0]).toBe(1440);
    await end();
  },
);
