import type { BrowserContext, BrowserContextOptions, Page } from 'playwright-core';
import { expect, test } from 'vitest';
import { CloudStage } from '../cloud.fixture.ts';
import { listNames, rename } from '../spinner/lists.fixture.ts';
import { answerConsent, listsInCloud, openSpinner } from './web-apps.fixture.ts';

const stage = new CloudStage();

async function withBrowser(work: (context: BrowserContext) => Promise<void>, options?: BrowserContextOptions) {
  const context = await stage.browser.newContext(options);
  await work(context);
  await context.close();
}

const app = (page: Page) => page.locator('#SpinnerListButton');
const landingPage = (page: Page) => page.getByText('Create an account');

/** Addresses of pictures that the page wants to show and can't. */
async function brokenPictures(page: Page): Promise<string[]> {
  await page.waitForFunction(() => [...document.images].every(({ complete }) => complete));
  return page.evaluate(() =>
    [...document.images].filter(({ naturalWidth }) => naturalWidth === 0).map(({ src }) => src),
  );
}

test('while the cloud fails, a teacher still sees her lists, and a visitor the landing page', () =>
  withBrowser(async (context) => {
    const { cloud } = stage;
    await answerConsent(context);
    const page = await context.newPage();
    for (const answer of [503, 'hang-up'] as const) {
      const restore = ['/identity/*', '/profile/graphql'].map((path) => cloud.fail({ answer, path }));
      await page.goto(cloud.webApps.spinner);
      await landingPage(page).first().waitFor();
      for (const each of restore) each();
    }
    const teacher = await openSpinner(context, cloud, cloud.users[0]!);
    await rename(teacher, 'Continents', 'World');
    for (const rule of [
      { answer: 500, path: '/identity/*' },
      { answer: 200, body: 'Welcome to the wireless network', path: '/identity/*' },
      { answer: 'graphql-errors', path: '/profile/graphql' },
      { answer: 'silence', path: '/identity/*' },
    ] as const) {
      const restore = cloud.fail(rule);
      await teacher.reload();
      expect(await listNames(teacher), String(rule.answer)).toEqual(['Numbers', 'Shapes', 'World']);
      restore();
    }
  }));

test('changes made while the cloud fails are uploaded automatically once it works again', () =>
  withBrowser(async (context) => {
    const { cloud } = stage;
    const page = await openSpinner(context, cloud, cloud.users[0]!);
    const restore = cloud.fail({ answer: 503, path: '/profile/graphql' });
    await rename(page, 'Continents', 'World');
    restore();
    await expect.poll(() => listsInCloud(cloud), { timeout: 40_000 }).toEqual(['Numbers', 'Shapes', 'World']);
  }));

test('if the browser’s storage is full, the app still opens and saves changes to the cloud', () =>
  withBrowser(async (context) => {
    const { cloud } = stage;
    const page = await openSpinner(context, cloud, cloud.users[0]!);
    await page.evaluate(() => {
      localStorage.clear();
      for (let size = 2 ** 22; size >= 1; size /= 2) {
        try {
          localStorage.setItem(`other ${size}`, 'x'.repeat(size));
        } catch {
          // A smaller piece may still fit.
        }
      }
    });
    await page.reload();
    await app(page).waitFor();
    await rename(page, 'Continents', 'World');
    await expect.poll(() => listsInCloud(cloud)).toEqual(['Numbers', 'Shapes', 'World']);
    await page.reload();
    expect(await listNames(page)).toEqual(['Numbers', 'Shapes', 'World']);
  }));

test('a session that expires offline doesn’t interrupt the app until it is online again', () =>
  withBrowser(async (context) => {
    const { cloud } = stage;
    const page = await openSpinner(context, cloud, cloud.users[0]!);
    await context.setOffline(true);
    await context.clearCookies();
    await rename(page, 'Continents', 'World');
    await rename(page, 'Shapes', 'Forms');
    expect(await listNames(page)).toEqual(['Forms', 'Numbers', 'World']);
    await context.setOffline(false);
    await page.waitForURL(/\/oidc\/login/);
    await page.getByRole('button', { name: cloud.users[0]!.displayName }).click();
    expect(await listNames(page)).toEqual(['Forms', 'Numbers', 'World']);
  }));

test.each([
  ['the default lists', false, app],
  // A browser may believe that there is a network when there is none.
  ['the landing page, if the browser reports a network', true, landingPage],
])('a teacher who signs out without a network sees %s, and stays signed out', (_, reportsNetwork, shown) =>
  withBrowser(
    async (context) => {
      const { cloud } = stage;
      const page = await openSpinner(context, cloud, cloud.users[0]!);
      await page.waitForFunction(() => navigator.serviceWorker.controller?.state === 'activated');
      const { hostname } = new URL(cloud.address);
      // Set by the whiteboard, whose boards the next user mustn't see either.
      await context.addCookies([{ name: 'Visitor', value: 'maya', domain: `.${hostname}`, path: '/' }]);
      await context.setOffline(true);
      await rename(page, 'Continents', 'World');
      const report = await context.addInitScript((isOnline) => {
        Object.defineProperty(Navigator.prototype, 'onLine', { get: () => isOnline });
      }, reportsNetwork);
      await page.getByTestId('tavlo-header-avatar').click();
      await page.getByTestId('tavlo-header-avatar-sign-out-menu-item').click();
      await page.getByTestId('tavlo-header-avatar').waitFor({ state: 'detached' });
      await shown(page).first().waitFor();
      if (!reportsNetwork) expect(await listNames(page)).toEqual(['Continents', 'Numbers', 'Shapes']);
      expect(await brokenPictures(page)).toEqual([]);
      expect((await context.cookies()).find(({ name }) => name === 'Visitor')?.value).toBe('guest');

      await report.dispose();
      await context.setOffline(false);
      await page.reload();
      // Pages can't end the session themselves, and the next user mustn't get it. Nobody is asked whether to sign out.
      const cookies = async () => (await context.cookies()).map(({ name }) => name);
      await expect.poll(cookies, { timeout: 10_000 }).not.toContain('qvn:sess');
      await landingPage(page).first().waitFor();
      const again = await openSpinner(context, cloud, cloud.users[0]!);
      expect(await listNames(again)).toEqual(['Numbers', 'Shapes', 'World']);
    },
    { serviceWorkers: 'allow' },
  ),
);
