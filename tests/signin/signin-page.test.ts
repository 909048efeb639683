import { createRequire } from 'node:module';
import type { AxeResults } from 'axe-core';
import type { Browser } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { SignInStatus } from '#common';
import { openBrowser } from '../suite.fixture.ts';
import { CONTENT_DELAY, SigninPage } from './signin-page.fixture.ts';

let browser: Browser;
beforeAll(async () => {
  browser = await openBrowser();
});
afterAll(() => browser?.close());

test('the window appears with a loading overlay, which stays for 2500 ms', async () => {
  const signin = await SigninPage.open(browser);
  const { page } = signin;
  const overlay = page.getByRole('status', { name: 'Loading' });
  await page.clock.runFor(49);
  expect(await signin.calls()).toEqual([['featureFlagInterfaceReady']]);
  await page.clock.runFor(1);
  await signin.showContent();
  expect((await signin.calls()).slice(1)).toEqual([['onReadyToShow', 'signin'], ['messageInterfaceReady']]);
  await page.clock.runFor(2499 - CONTENT_DELAY);
  expect(await overlay.isVisible()).toBe(true);
  await page.keyboard.press('Tab');
  await page.keyboard.press('Enter');
  expect(await signin.calls()).toHaveLength(3);
  await page.clock.runFor(1);
  await overlay.waitFor({ state: 'detached' });
  await page.close();
});

test('in a contrast theme the overlay hides the page below it, too', async () => {
  const { page } = await SigninPage.open(browser);
  await page.emulateMedia({ forcedColors: 'active', colorScheme: 'dark' });
  const overlay = page.getByRole('status', { name: 'Loading' });
  // A color that lets something through would be written with "rgba".
  expect(await overlay.evaluate((element) => getComputedStyle(element).backgroundColor)).toMatch(/^rgb\(/);
  await page.close();
});

test('sign-in, "Start again", the whiteboard and the terms of use can be used by keyboard alone', async () => {
  const signin = await (await SigninPage.open(browser)).start();
  const { page } = signin;
  const press = async (...keys: string[]) => {
    for (const key of keys) await page.keyboard.press(key);
  };
  await signin.forgetCalls();
  await press('Tab', 'Enter');
  await page.getByRole('heading', { name: 'Waiting for sign in...' }).waitFor();
  const launched = { $method: 'track', eventName: 'Sign in Launched' };
  expect(await signin.calls()).toEqual([['telemetry', launched], ['signin']]);

  await signin.forgetCalls();
  await press('Tab', 'Space');
  await page.getByRole('heading', { name: 'Quilvane Tessaro™' }).waitFor();
  await press('Tab', 'Tab', 'Enter', 'Tab', 'Enter');
  expect(await signin.calls()).toEqual([
    ['window.open', 'Zenthra'],
    ['openExternalLink', 'signin', 'https://www.quilvane.example/legal/product-legal-terms'],
  ]);
  await page.close();
});

test('a failed sign-in is announced, and its support link opens outside the page', async () => {
  const signin = await (await SigninPage.open(browser)).start();
  const { page } = signin;
  await signin.report(SignInStatus.FAILED_TO_GET_TOKEN);
  await page.getByRole('button', { name: 'Sign in' }).click();
  await page.locator('#signin-waiting').waitFor();
  await signin.report(SignInStatus.FAILED);
  await signin.report(SignInStatus.FAILED_TO_GET_TOKEN);
  await page.getByRole('alert', { name: 'Could not sign in' }).waitFor();
  await signin.forgetCalls();
  await page.getByRole('link', { name: 'Quilvane Support' }).click();
  expect(await signin.calls()).toEqual([['openExternalLink', 'signin', 'https://support.quilvane.example/']]);
  await page.getByRole('button', { name: 'Start again' }).click();
  await page.locator('#signin').waitFor();
  await page.close();
});

test('a double click on "Sign in" opens the browser only once, even if the next page loads slowly', async () => {
  const signin = await (await SigninPage.open(browser)).start();
  const { page } = signin;
  const release = await signin.holdBack(/signin-waiting/);
  await signin.forgetCalls();
  await page.getByRole('button', { name: 'Sign in' }).dblclick();
  release();
  await page.locator('#signin-waiting').waitFor();
  expect((await signin.calls()).filter(([operation]) => operation === 'signin')).toHaveLength(1);
  await page.close();
});

test('the overlay also closes if the session expires before the first page has loaded', async () => {
  const signin = await SigninPage.open(browser);
  const { page } = signin;
  const arrived = page.waitForRequest(/signin-content/);
  const release = await signin.holdBack(/signin-content/);
  await page.clock.runFor(50);
  await arrived;
  await signin.report(SignInStatus.FAILED_INVALID_REFRESH_TOKEN);
  release();
  await page.clock.runFor(2500);
  await page.getByRole('heading', { name: 'Your session has expired' }).waitFor();
  await page.locator('#loader-background').waitFor({ state: 'detached' });
  await page.close();
});

test('the page sends requested texts to the main process, and applies its feature flags', async () => {
  const signin = await (await SigninPage.open(browser, 'ar-EG')).start();
  await signin.forgetCalls();
  await signin.send('useLocalizationListener', 'localization-request', ['signin.signin', 'app.name']);
  await signin.send('useLocalizationListener', 'localization-request', []);
  const [asked, widgets] = await signin.calls();
  expect(asked).toEqual(['localizationData', { 'signin.signin': 'تسجيل الدخول', 'app.name': 'Quilvane Tessaro' }]);
  expect(Object.keys(widgets![1] as object)).toEqual(expect.arrayContaining(['coin-counter', 'dice', 'revealer']));

  const updated = signin.page.waitForEvent('console', (line) => line.text().includes('"appStores": true'));
  await signin.send('useMenuListener', 'feature-flag-changed', { feature: 'APP_STORES', enabled: true });
  expect((await updated).text()).toMatch(/^Feature flags UPDATED:\n/);
  await signin.page.close();
});

test.each(['en', 'ar'])('every page fits its window and has no accessibility problems (%s)', async (language) => {
  const signin = await SigninPage.open(browser, language);
  const { page } = signin;
  const loaded: string[] = [];
  page.on('request', (request) => loaded.push(/signin-(content|waiting|error|expired)/.exec(request.url())?.[1] ?? ''));
  await signin.start();
  await page.addScriptTag({ path: createRequire(import.meta.url).resolve('axe-core/axe.min.js') });

  const check = async (id: string, name: string) => {
    await page.locator(`#${id}`).waitFor();
    expect(loaded.filter(Boolean).at(-1)).toBe(name);
    expect(await page.evaluate(findings)).toEqual([]);
    expect(await page.evaluate(() => document.documentElement.scrollHeight)).toBe(448);
  };
  await check('signin', 'content');
  await page.locator('#qvn-signin-button').click();
  await check('signin-waiting', 'waiting');
  await signin.report(SignInStatus.FAILED_TO_GET_USER_PROFILE);
  await check('signin-error', 'error');
  await signin.report(SignInStatus.FAILED_INVALID_REFRESH_TOKEN);
  await check('signin-expired', 'expired');
  await page.close();
});

async function findings(): Promise<string[]> {
  const { axe } = window as unknown as { axe: { run(): Promise<AxeResults> } };
  const { violations } = await axe.run();
  return violations.flatMap(({ id, nodes }) => nodes.map(({ html }) => `${id}: ${html}`));
}
