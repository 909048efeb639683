import type { BrowserContext, Page } from 'playwright-core';
import type { Cloud, User } from '#platform/cloud';

/** Sets the answer to the cookie question, which would cover the page. An earlier answer stays. */
export async function answerConsent(context: BrowserContext, value = 'necessary:true'): Promise<void> {
  const name = 'CookieConsent';
  if ((await context.cookies()).some((cookie) => cookie.name === name)) return;
  await context.addCookies([{ name, value, domain: '.cloud.localhost', path: '/' }]);
}

/** Signs in at the identity server, as a visitor does from the page that she is on. */
export async function signInOn(page: Page, user: User): Promise<void> {
  await answerConsent(page.context());
  await page.getByText('Sign in').first().click();
  await page.getByRole('button', { name: user.displayName }).click();
}

/** Signs out by the menu of the page, and waits until the identity server has led away from its question. */
export async function signOut(page: Page): Promise<void> {
  await page.getByTestId('tavlo-header-avatar').click();
  await page.getByTestId('tavlo-header-avatar-sign-out-menu-item').click();
  await page.getByRole('button', { name: 'Sign out' }).click();
  await page.waitForURL(({ pathname }) => !pathname.includes('logout'));
}

/** Comes back to a page that has stayed open. Behind another one, it would draw once a second. */
export async function comeBack(page: Page): Promise<void> {
  await page.bringToFront();
  await page.evaluate(() => {
    document.dispatchEvent(new Event('visibilitychange'));
    dispatchEvent(new Event('focus'));
  });
}

/** The Spinner's web page with a teacher's lists on it. */
export async function openSpinner(context: BrowserContext, cloud: Cloud, user: User): Promise<Page> {
  const page = await context.newPage();
  await page.goto(cloud.webApps.spinner);
  await signInOn(page, user);
  await page.locator('#settings-drawer-icon').waitFor();
  return page;
}

interface ListsRecord {
  spinnerList: readonly { list_name: string }[];
}

/** The lists that a web page has last brought to the cloud. A tab that is closed at once leaves them to the next one. */
export function listsInCloud(cloud: Cloud): string[] {
  const written = cloud
    .requests('/profile/graphql')
    .filter(({ status, body }) => status === 200 && body.includes('mutation updatePanelAppPreference'));
  const last = JSON.parse(written.at(-1)?.body ?? '{"variables":{}}').variables.jsonData as ListsRecord | undefined;
  return (last?.spinnerList ?? []).map(({ list_name }) => list_name).sort();
}
