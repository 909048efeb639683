import type { Frame, Page, Route } from 'playwright-core';
import { expect, test } from 'vitest';
import type { BridgedWindow } from '#bridge';
import { CloudStage } from '../cloud.fixture.ts';
import { deleteList, launchSpinner, listNames, rename, spinners } from '../spinner/lists.fixture.ts';
import { frameAt } from '../suite.fixture.ts';
import { comeBack, listsInCloud, openSpinner } from './web-apps.fixture.ts';

const stage = new CloudStage();

test('changes to lists on the web appear in the desktop suite, and the other way round', async () => {
  const context = await stage.browser.newContext();
  const page = await openSpinner(context, stage.cloud, stage.cloud.users[0]!);
  await rename(page, 'Continents', 'World');
  await deleteList(page, 'Shapes');
  await expect.poll(() => listsInCloud(stage.cloud)).toEqual(['Numbers', 'World']);
  await page.close();

  // She signs in by hand, so that the browser has a session too.
  const { screen, end } = await stage.start();
  const spinner = await launchSpinner(screen, await stage.signIn(screen));
  expect(await listNames(spinner)).toEqual(['Numbers', 'World']);
  await rename(spinner, 'Numbers', 'Class 4b');
  await deleteList(spinner, 'World');
  await screen.locator('section[aria-label="Spinner"]').getByRole('button', { name: 'Close', exact: true }).click();
  await expect.poll(() => spinners(screen).length).toBe(0);
  const inBrowser = await openFromPortal(screen);
  await expect.poll(() => listNames(inBrowser)).toEqual(['Class 4b']);
  await end();

  // This browser still has the lists from before, and shows them while the cloud is slow.
  const next = await context.newPage();
  await next.goto(stage.cloud.webApps.spinner);
  await expect.poll(() => listNames(next)).toEqual(['Class 4b']);
  await context.close();
});

test('an open Spinner shows changes from another computer, and its stored lists while the cloud is slow', async () => {
  const { browser, cloud } = stage;
  const [school, home] = [await browser.newContext(), await browser.newContext()];
  const open = await openSpinner(school, cloud, cloud.users[0]!);
  await open.locator('#SpinnerListButton').click();
  await open.getByText('Numbers', { exact: true }).click();
  const other = await openSpinner(home, cloud, cloud.users[0]!);
  const renamed = async (from: string, to: string, all: readonly string[]) => {
    await rename(other, from, to);
    await expect.poll(() => listsInCloud(cloud)).toEqual(all);
  };
  await renamed('Shapes', 'Class 4b', ['Class 4b', 'Continents', 'Numbers']);
  await comeBack(open);
  await expect.poll(() => listNames(open)).toEqual(['Class 4b', 'Continents', 'Numbers']);
  expect(await open.locator('#SpinnerListButton').innerText()).toContain('Numbers');

  await renamed('Continents', 'World', ['Class 4b', 'Numbers', 'World']);
  cloud.fail({ answer: 'slow', delay: 6000, path: '/profile/graphql' });
  await open.reload();
  expect(await listNames(open)).toEqual(['Class 4b', 'Continents', 'Numbers']);
  await expect.poll(() => listNames(open), { timeout: 30_000 }).toEqual(['Class 4b', 'Numbers', 'World']);
  await Promise.all([school.close(), home.close()]);
});

test('a phone with a weak connection doesn’t overwrite changes from another computer', async () => {
  const { browser, cloud } = stage;
  const [phone, school] = [await browser.newContext(), await browser.newContext()];
  const weak = await openSpinner(phone, cloud, cloud.users[0]!);
  const other = await openSpinner(school, cloud, cloud.users[0]!);
  const restoreSettings = cloud.fail({ answer: 503, path: '/profile/graphql' });
  await rename(weak, 'Continents', 'World');
  restoreSettings();
  // The settings arrive, but not who is signed in.
  const restoreIdentity = cloud.fail({ answer: 'hang-up', path: '/identity/*' });
  await weak.reload();
  await weak.locator('#SpinnerListButton').waitFor();
  await rename(other, 'Shapes', 'Class 4b');
  await expect.poll(() => listsInCloud(cloud)).toContain('Class 4b');
  restoreIdentity();
  const all = ['Class 4b', 'Numbers', 'World'];
  await expect.poll(() => listsInCloud(cloud), { timeout: 40_000 }).toEqual(all);
  await expect.poll(() => listNames(weak), { timeout: 40_000 }).toEqual(all);
  await Promise.all([phone.close(), school.close()]);
});

test('a change that another computer overwrites at the same moment is soon uploaded again', async () => {
  const { browser, cloud } = stage;
  const [phone, school] = [await browser.newContext(), await browser.newContext()];
  await school.clock.install();
  const slow = await openSpinner(phone, cloud, cloud.users[0]!);
  const other = await openSpinner(school, cloud, cloud.users[0]!);
  // The phone has read the lists, and sends its own only after the school's computer.
  const upload = new Promise<Route>((resolve) => {
    void slow.route('**/profile/graphql', (route) => {
      const isUpload = route.request().postData()?.includes('mutation updatePanelAppPreference');
      return isUpload ? resolve(route) : route.continue();
    });
  });
  await rename(slow, 'Continents', 'World');
  const late = await upload;
  await rename(other, 'Shapes', 'Class 4b');
  await expect.poll(() => listsInCloud(cloud)).toEqual(['Class 4b', 'Continents', 'Numbers']);
  await late.continue();
  await expect.poll(() => listsInCloud(cloud)).toEqual(['Numbers', 'Shapes', 'World']);
  await school.clock.fastForward(20_000);
  await expect.poll(() => listsInCloud(cloud)).toEqual(['Class 4b', 'Numbers', 'World']);
  await Promise.all([phone.close(), school.close()]);
});

/** The suite's own browser shows a web page in a frame and under another name, of which the page must know nothing. */
async function openFromPortal(screen: Page): Promise<Frame> {
  const launcher = await frameAt(screen, 'index.html#/');
  await launcher.evaluate(() => (window as BridgedWindow).deskhost?.openProfileLink('dashboard'));
  const portal = await frameAt(screen, 'one.ohdev');
  // The launcher may lie over it.
  await portal.getByRole('link', { name: 'Spinner' }).evaluate((link: HTMLElement) => link.click());
  const spinner = await frameAt(screen, 'spinner.ohdev');
  await spinner.locator('#SpinnerListButton').waitFor();
  expect(await spinner.evaluate(() => window.parent === window)).toBe(true);
  return spinner;
}
