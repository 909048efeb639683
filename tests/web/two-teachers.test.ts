import type { BrowserContext, Page } from 'playwright-core';
import { expect, test } from 'vitest';
import type { User } from '#platform/cloud';
import { CloudStage } from '../cloud.fixture.ts';
import { listNames, rename } from '../spinner/lists.fixture.ts';
import { listsInCloud, openSpinner } from './web-apps.fixture.ts';

const stage = new CloudStage();
const defaultLists = ['Continents', 'Numbers', 'Shapes'];
const mayasLists = ['Numbers', 'Shapes', 'World'];

/** Maya has renamed a list in the Spinner, and closed its tab without signing out. */
async function afterMaya(work: (context: BrowserContext, elias: User, maya: User) => Promise<void>): Promise<void> {
  const context = await stage.browser.newContext();
  const [maya, elias] = stage.cloud.users as [User, User];
  const spinner = await openSpinner(context, stage.cloud, maya);
  await rename(spinner, 'Continents', 'World');
  await expect.poll(() => listsInCloud(stage.cloud)).toEqual(mayasLists);
  await spinner.close();
  await work(context, elias, maya);
  await context.close();
}

/** A Spinner in a browser that can't reach the services, and that knows it if `isOffline`. */
async function openCutOff(context: BrowserContext, { isOffline }: { isOffline: boolean }): Promise<Page> {
  for (const path of ['/identity/*', '/profile/graphql']) stage.cloud.fail({ answer: 'hang-up', path });
  const page = await context.newPage();
  if (isOffline) {
    await page.addInitScript(() => Object.defineProperty(Navigator.prototype, 'onLine', { get: () => false }));
  }
  await page.goto(stage.cloud.webApps.spinner);
  return page;
}

/** Signs in at the maker's portal, which knows nothing of what the apps keep in the browser. */
async function signInAtPortal(context: BrowserContext, { displayName }: User): Promise<void> {
  const page = await context.newPage();
  await page.goto(stage.cloud.webApps.timer);
  await page.goto(await page.evaluate(() => String(globalThis.CONFIG?.PORTAL_DOMAIN)));
  await page.getByRole('button', { name: displayName }).click();
  await page.getByRole('heading', { name: 'Hello' }).waitFor();
  await page.close();
}

test('while the cloud fails, a teacher who signed in at the portal doesn’t see the previous teacher’s lists', () =>
  afterMaya(async (context, elias) => {
    await context.clearCookies({ name: 'qvn:sess' });
    await signInAtPortal(context, elias);
    const page = await openCutOff(context, { isOffline: false });
    await page.getByText('An error has occurred').waitFor();
    await page.close();
    expect(await listNames(await openCutOff(context, { isOffline: true }))).toEqual(defaultLists);
  }));

test.each<[string, (page: Page) => Promise<void>]>([
  [
    'in the Timer',
    async (page) => {
      await page.goto(stage.cloud.webApps.timer);
      await page.getByTestId('tavlo-header-avatar').click();
      await page.getByTestId('tavlo-header-avatar-sign-out-menu-item').click();
    },
  ],
  [
    'on another site of the maker’s',
    async (page) => {
      const { OIDC_URL, WEB_CLIENT_ID, WEB_REDIRECT_URL } = stage.cloud.settings.stages!.ohdev!;
      const query = new URLSearchParams({ client_id: WEB_CLIENT_ID!, logout_uri: WEB_REDIRECT_URL! });
      await page.goto(`${OIDC_URL}/oidc/logout?${query}`);
    },
  ],
])('after a sign-out %s, the Spinner no longer shows the teacher’s lists', (_, askToSignOut) =>
  afterMaya(async (context) => {
    const page = await context.newPage();
    await askToSignOut(page);
    await page.getByRole('button', { name: 'Sign out' }).click();
    await page.waitForURL((url) => !url.pathname.includes('logout'));
    expect(await listNames(await openCutOff(context, { isOffline: true }))).toEqual(defaultLists);
  }),
);

test('a teacher whose session has expired still sees her lists while the cloud fails', () =>
  afterMaya(async (context) => {
    for (const name of ['qvn:sess', 'XSRF-TOKEN']) await context.clearCookies({ name });
    expect(await listNames(await openCutOff(context, { isOffline: false }))).toEqual(mayasLists);
  }));

test('a support agent’s browser stores no lists of a teacher whose account she views', () =>
  afterMaya(async (_, elias, maya) => {
    const context = await stage.browser.newContext();
    const agent = await openSpinner(context, stage.cloud, elias);
    const page = await context.newPage();
    await page.goto(stage.cloud.address);
    await page.getByRole('button', { name: `Start masquerade: ${maya.displayName}` }).click();
    await page.getByRole('link', { name: 'Spinner' }).click();
    expect(await listNames(page)).toEqual(mayasLists);
    await rename(page, 'World', 'Earth');
    await expect.poll(() => listsInCloud(stage.cloud)).toContain('Earth');
    const stored = () => agent.evaluate(() => JSON.stringify(localStorage));
    expect(await stored()).toContain('baseConfig');
    expect(await stored()).not.toMatch(/World|Earth/);
    await context.close();
  }));
