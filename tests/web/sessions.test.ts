import type { BrowserContext, Page } from 'playwright-core';
import { expect, test } from 'vitest';
import type { User } from '#platform/cloud';
import { CloudStage } from '../cloud.fixture.ts';
import { listNames, openEditor, rename } from '../spinner/lists.fixture.ts';
import { comeBack, listsInCloud, openSpinner, signInOn, signOut } from './web-apps.fixture.ts';

const stage = new CloudStage();

async function withBrowser(work: (context: BrowserContext, maya: User, elias: User) => Promise<void>): Promise<void> {
  const context = await stage.browser.newContext();
  const [maya, elias] = stage.cloud.users as [User, User];
  await work(context, maya, elias);
  await context.close();
}

const choose = (page: Page, { displayName }: User) => page.getByRole('button', { name: displayName }).click();

test('after an expired session and a new sign-in, the same page opens again with the last change', () =>
  withBrowser(async (context, maya) => {
    const page = await openSpinner(context, stage.cloud, maya);
    await page.goto(`${stage.cloud.webApps.spinner}1?from=portal`);
    await page.locator('#SpinnerListButton').waitFor();
    // A browser drops cookies whose time is over.
    await context.clearCookies();
    await rename(page, 'Continents', 'World');
    await page.waitForURL(/\/oidc\/login/);
    await choose(page, maya);
    await page.waitForURL(`${stage.cloud.webApps.spinner}1?from=portal`);
    expect(await listNames(page)).toEqual(['Numbers', 'Shapes', 'World']);
    await expect.poll(() => listsInCloud(stage.cloud)).toEqual(['Numbers', 'Shapes', 'World']);
  }));

test('a session that the cloud has ended also leads to the sign-in, and the last change is kept', () =>
  withBrowser(async (context, maya) => {
    const page = await openSpinner(context, stage.cloud, maya);
    stage.cloud.fail({ answer: 401, path: '/profile/graphql', times: 1 });
    await rename(page, 'Continents', 'World');
    await page.waitForURL(/\/oidc\/login/);
    await choose(page, maya);
    expect(await listNames(page)).toEqual(['Numbers', 'Shapes', 'World']);
    // The page still knows which of the apps it is.
    await expect.poll(() => page.locator('.TavloAppSwitcher-item.current').textContent()).toBe('Spinner');
  }));

test('changes made while the cloud fails are there after a reload, and uploaded later', () =>
  withBrowser(async (context, maya) => {
    const page = await openSpinner(context, stage.cloud, maya);
    for (const [answer, before, after] of [
      ['hang-up', 'Continents', 'World'],
      [503, 'Shapes', 'Forms'],
    ] as const) {
      const restore = stage.cloud.fail({ answer, path: '/*' });
      await rename(page, before, after);
      restore();
      const failing = stage.cloud.fail({ answer, path: '/profile/graphql' });
      await page.reload();
      expect(await listNames(page)).toContain(after);
      failing();
    }
    await page.reload();
    expect(await listNames(page)).toEqual(['Forms', 'Numbers', 'World']);
    await expect.poll(() => listsInCloud(stage.cloud)).toEqual(['Forms', 'Numbers', 'World']);
  }));

test('while the cloud fails, a teacher who signs in to a new browser sees an error', () =>
  withBrowser(async (context, maya) => {
    const page = await context.newPage();
    for (const path of ['/identity/*', '/profile/graphql']) stage.cloud.fail({ answer: 503, path });
    await page.goto(stage.cloud.webApps.spinner);
    await signInOn(page, maya);
    await page.getByText('An error has occurred').waitFor();
  }));

test('after a sign-in in another tab, a landing page becomes the app, and both tabs’ changes are kept', () =>
  withBrowser(async (context, maya) => {
    const other = await context.newPage();
    await other.goto(stage.cloud.webApps.spinner);
    await other.getByText('Create an account').first().waitFor();
    const one = await openSpinner(context, stage.cloud, maya);
    // She comes back to the tab with the landing page.
    await comeBack(other);
    await rename(other, 'Continents', 'World');
    await one.bringToFront();
    await rename(one, 'Shapes', 'Forms');
    await other.bringToFront();
    await rename(other, 'Numbers', 'Class 4b');
    await one.close();
    await other.reload();
    expect(await listNames(other)).toEqual(['Class 4b', 'Forms', 'World']);
  }));

test('an unfinished edit is restored when its tab reloads, but not shown in a new tab', () =>
  withBrowser(async (context, maya) => {
    await openSpinner(context, stage.cloud, maya);
    const second = await context.newPage();
    await second.goto(stage.cloud.webApps.spinner);
    await openEditor(second, 'Continents');
    const text = 'Class 4b, half written';
    await second.locator('#list-title').fill(text);
    await second.reload();
    await expect.poll(() => second.locator('#list-title').inputValue()).toBe(text);
    const third = await context.newPage();
    await third.goto(stage.cloud.webApps.spinner);
    await third.locator('#SpinnerListButton').waitFor();
    expect(
      await third.locator('input').evaluateAll((all: HTMLInputElement[]) => all.map((each) => each.value)),
    ).not.toContain(text);
  }));

test('a teacher’s lists are hidden from the next teacher at the browser, and back when she signs in again', () =>
  withBrowser(async (context, maya, elias) => {
    const page = await openSpinner(context, stage.cloud, maya);
    const restore = stage.cloud.fail({ answer: 503, path: '/profile/graphql' });
    await rename(page, 'Continents', 'World');
    await signOut(page);
    restore();
    await page.goto(stage.cloud.webApps.spinner);
    await signInOn(page, elias);
    expect(await listNames(page)).toEqual(['Continents', 'Numbers', 'Shapes']);
    await rename(page, 'Continents', 'Erdteile');
    await signOut(page);
    await page.goto(stage.cloud.webApps.spinner);
    await signInOn(page, maya);
    expect(await listNames(page)).toEqual(['Numbers', 'Shapes', 'World']);
    await page.getByRole('button', { name: 'Brookfield School' }).waitFor();
  }));

test('when another teacher signs in in a new tab, the old tab switches accounts without mixing up lists', () =>
  withBrowser(async (context, maya, elias) => {
    const left = await openSpinner(context, stage.cloud, maya);
    const page = await context.newPage();
    await page.goto(stage.cloud.webApps.timer);
    await signOut(page);
    await page.goto(stage.cloud.webApps.timer);
    await signInOn(page, elias);
    await page.locator('#play-icon-button').waitFor();
    await left.bringToFront();
    await rename(left, 'Continents', 'World');
    await expect.poll(() => listNames(left)).toEqual(['Continents', 'Numbers', 'Shapes']);
    await page.bringToFront();
    await signOut(page);
    await page.goto(stage.cloud.webApps.spinner);
    await signInOn(page, maya);
    expect(await listNames(page)).toEqual(['Numbers', 'Shapes', 'World']);
  }));
