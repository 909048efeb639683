import { rmSync } from 'node:fs';
import type { Frame, Page } from 'playwright-core';
import { expect, test } from 'vitest';
import type { BridgedWindow } from '#bridge';
import { CloudStage } from '../cloud.fixture.ts';
import { frameAt, newUserData } from '../suite.fixture.ts';

const stage = new CloudStage();
const PREFERENCES = '/profile/graphql';

/** Returns the loader page and the app in its frame. */
async function openSpinner(screen: Page, launcher: Frame): Promise<{ loader: Frame; app: Frame }> {
  await launcher.locator('#AppSpinner').click();
  return { loader: await frameAt(screen, 'spinner-loader.html'), app: await frameAt(screen, '/spinner.html') };
}

const framesAt = (screen: Page, address: string) => screen.frames().filter((frame) => frame.url().includes(address));
const isCovered = (loader: Frame) => loader.locator('.Loader-mask').isVisible();

test.each([
  ['win32', 'Numbers'],
  ['darwin', 'Shapes'],
])('%s: the chosen list is still on the wheel after a restart, even offline', async (platform, list) => {
  const userData = newUserData();
  const first = await stage.startSignedIn([`--as=${platform}`], userData);
  const { app } = await openSpinner(first.screen, first.launcher);
  const wheel = app.locator('#SpinnerListButton');
  await wheel.click();
  await app.getByText(list).click();
  await expect.poll(() => wheel.textContent()).toContain(list);
  await first.end();

  const restore = stage.cloud.fail({ answer: 'hang-up', path: '/*' });
  const { screen, end } = await stage.start([`--as=${platform}`], userData);
  const again = await openSpinner(screen, await frameAt(screen, 'index.html#/'));
  await expect.poll(() => again.app.locator('#SpinnerListButton').textContent()).toContain(list);
  restore();
  await end();
  rmSync(userData, { recursive: true, force: true });
});

test('a Spinner window can open others, up to four in all, and a sign-out closes them', async () => {
  const { screen, launcher, end } = await stage.startSignedIn();
  const { loader, app } = await openSpinner(screen, launcher);
  await expect.poll(() => isCovered(loader)).toBe(false);
  expect(await app.evaluate(() => document.cookie)).toMatch(/^XSRF-TOKEN=[A-Z]{11}$/);
  const ask = () =>
    app.evaluate(() => parent.postMessage({ type: 'qvn.v1.openNew', name: window.name }, location.origin));
  for (const count of [2, 3, 4]) {
    // Another press within a second opens nothing.
    await expect
      .poll(async () => {
        if (framesAt(screen, '/spinner.html').length < count) await ask();
        return framesAt(screen, '/spinner.html').length;
      })
      .toBe(count);
  }
  await stage.signOut(screen);
  expect(framesAt(screen, 'spinner')).toEqual([]);
  await end();
});

test('if the cloud fails, an error covers the app, and "Try again" works by keyboard', async () => {
  const { screen, launcher, end } = await stage.startSignedIn();
  const restore = stage.cloud.fail({ answer: 503, path: PREFERENCES });
  const { loader } = await openSpinner(screen, launcher);
  const tryAgain = loader.getByRole('button', { name: 'Try again' });
  await tryAgain.waitFor();
  restore();
  await tryAgain.press('Enter');
  await expect.poll(() => isCovered(loader)).toBe(false);
  await end();
});

test('an expired session asks for a sign-in, after which all windows work again', async () => {
  const { screen, launcher, end } = await stage.startSignedIn();
  const restore = stage.cloud.fail({ answer: 401, path: PREFERENCES });
  const { loader } = await openSpinner(screen, launcher);
  await loader.getByText('Your session has expired').waitFor();
  await loader.evaluate(() => (window as BridgedWindow).deskhost?.openNewWidget('Spinner'));
  await expect.poll(() => framesAt(screen, 'spinner-loader.html').length).toBe(2);
  const second = framesAt(screen, 'spinner-loader.html')[1]!;
  await second.getByText('Your session has expired').waitFor();
  restore();
  await second.getByRole('button', { name: 'Sign in' }).click();
  const login = await frameAt(screen, 'oauth2/authorize');
  // A click arrives only where nothing lies over the browser.
  await login.getByRole('button', { name: stage.cloud.users[0]!.displayName }).click();
  for (const window of [loader, second]) await expect.poll(() => isCovered(window)).toBe(false);
  for (const app of framesAt(screen, '/spinner.html')) await app.locator('#SpinnerListButton').waitFor();
  await end();
});
