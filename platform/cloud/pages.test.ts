import type { Browser, Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { launchBrowser } from '../../tools/test-browser.ts';
import { Client } from './client.fixture.ts';
import { type Cloud, startCloud } from './index.ts';

let cloud: Cloud;
let browser: Browser;

beforeAll(async () => {
  [cloud, browser] = await Promise.all([startCloud(), launchBrowser()]);
}, 60_000);

afterAll(async () => {
  await browser?.close();
  await cloud?.stop();
});

test.each([
  ['de-AT', 'ltr', 'Anmelden', 'Konto erstellen'],
  ['ar', 'rtl', 'تسجيل الدخول', 'إنشاء حساب'],
  ['fi', 'ltr', 'Sign in', 'Create an account'],
])(
  'the sign-in page has the right language and direction for a browser in %s',
  async (locale, direction, title, next) => {
    const context = await browser.newContext({ locale });
    const page = await context.newPage();
    await page.goto(new Client(cloud).authorizeAddress);
    await page.getByRole('heading', { name: title }).waitFor();
    expect(await page.locator('html').getAttribute('dir')).toBe(direction);
    await page.getByRole('link', { name: next }).click();
    await page.getByRole('heading', { name: next }).waitFor();
    await context.close();
  },
  60_000,
);

test("an account page switches to the teacher who signs in next, and its old form can't change her account", async () => {
  const [maya, elias] = cloud.users.map((user) => user.displayName) as [string, string];
  const { ONE_URL, OIDC_URL } = new Client(cloud).entry;
  const account = `${ONE_URL}/account`;
  const context = await browser.newContext();
  const [page, late] = [await context.newPage(), await context.newPage()];
  const signIn = async (name: string) => {
    await page.goto(`${OIDC_URL}/oidc/login?${new URLSearchParams({ continue: account })}`);
    await page.getByRole('button', { name }).click();
    await page.getByRole('heading', { name: 'Your account' }).waitFor();
  };
  await signIn(maya);
  const following = await context.newPage();
  await following.goto(account);
  await late.route('**/follow-session.js', (route) => route.abort());
  await late.goto(account);
  await signIn(elias);

  await late.getByLabel('Name shown to others').fill('Somebody');
  await late.getByRole('button', { name: 'Save' }).click();
  await late.getByText(elias, { exact: true }).waitFor();
  expect(await late.getByLabel('Name shown to others').inputValue()).toBe(elias);
  await following.getByText(elias, { exact: true }).waitFor();
  await context.close();
}, 60_000);

// This test must be the last one: the browser then asks whether to open the app, and takes no other input.
test('a teacher can sign in by keyboard, and the browser passes the result to the app', async () => {
  const page = await browser.newPage();
  await page.goto(new Client(cloud).authorizeAddress);
  await page.getByRole('button', { name: cloud.users[1]!.displayName }).focus();
  const [address] = await Promise.all([addressOfApp(page), page.keyboard.press('Enter')]);
  expect(address.searchParams.get('region')).toBe('eu-central-1');
  await page.getByRole('heading', { name: 'You’re signed in' }).waitFor();
}, 60_000);

/** Returns the app's address to which the browser is redirected. */
async function addressOfApp(page: Page): Promise<URL> {
  const request = await page.waitForEvent('requestfailed', (failed) => failed.url().startsWith('vad.'));
  return new URL(request.url());
}
