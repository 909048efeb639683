import type { BrowserContext, Page } from 'playwright-core';
import type { Cloud, User } from '#platform/cloud';

/** Signs in at the identity server, as a visitor does from the page that she is on. */
export async function signInOn(page: Page, user: User): Promise<void> {
  await page.getByText('Sign in').first().click();
  await page.getByRole('button', { name: user.displayName }).click();
}

/** The Spinner's web page with a teacher's lists on it. */
export async function openSpinner(context: BrowserContext, cloud: Cloud, user: User): Promise<Page> {
  const page = await context.newPage();
  await page.goto(cloud.webApps.spinner);
  await signInOn(page, user);
  await page.locator('#settings-drawer-icon').waitFor();
  return page;
}
