import type { Page } from 'playwright-core';
import { expect, test } from 'vitest';
import { CloudStage } from '../cloud.fixture.ts';

const stage = new CloudStage();

test('a visitor is recorded only between giving and withdrawing her consent', async () => {
  const page = await openLanding();
  await clickOften(page);
  await answer(page, 'Allow all');
  await expect.poll(() => page.evaluate(() => document.cookie)).toContain('_hjSession');
  expect(seen()).toEqual([]);
  await clickOften(page);
  await expect.poll(seen).toEqual(['/recordings']);

  await page.evaluate(() => {
    // biome-ignore lint/suspicious/noDocumentCookie: as the consent service writes it.
    document.cookie = 'CookieConsent=statistics:false; Domain=cloud.localhost; Path=/';
    window.dispatchEvent(new Event('CookiebotOnDecline'));
  });
  await expect.poll(() => page.evaluate(() => document.cookie)).not.toContain('_hjSession');
  await clickOften(page);
  await signIn(page);
  expect(seen()).toEqual(['/recordings']);
});

test('the sign-in of a visitor who allows statistics is counted, and she isn’t asked again', async () => {
  const page = await openLanding();
  await answer(page, 'Allow all');
  await signIn(page);
  const [event] = stage.cloud.requests('/events');
  expect(JSON.parse(event!.body)).toMatchObject({ event: 'Click to Sign In', properties: { 'App Name': 'Spinner' } });
  await page.goBack();
  await page.getByText('Sign in').first().waitFor();
  expect(await page.locator('quilvane-consent').count()).toBe(0);
});

test('a visitor who doesn’t allow statistics isn’t counted', async () => {
  const page = await openLanding();
  await answer(page, 'Save choice');
  await clickOften(page);
  await signIn(page);
  expect(seen()).toEqual([]);
});

async function openLanding(): Promise<Page> {
  const context = await stage.browser.newContext({ locale: 'en-US' });
  const page = await context.newPage();
  await page.goto(stage.cloud.webApps.spinner);
  return page;
}

const answer = (page: Page, text: string) => page.getByRole('button', { name: text }).click();

/** The recorder sends ten clicks at a time. */
async function clickOften(page: Page): Promise<void> {
  for (let click = 0; click < 10; click += 1) await page.mouse.click(640, 70);
}

async function signIn(page: Page): Promise<void> {
  await page.getByText('Sign in').first().click();
  await page.getByRole('button', { name: stage.cloud.users[0]!.displayName }).waitFor();
}

/** The requests to the services for visitors. */
function seen(): string[] {
  return stage.cloud
    .requests()
    .flatMap(({ service, method, path }) => (service === 'visitors' && method === 'POST' ? [path] : []));
}
