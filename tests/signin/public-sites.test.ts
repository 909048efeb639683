import type { Browser } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { frameAt, openBrowser, startOnScreen } from '../suite.fixture.ts';

let browser: Browser;
beforeAll(async () => {
  browser = await openBrowser();
});
afterAll(() => browser?.close());

test('in a development build, the terms of use open in the system browser', async () => {
  const { screen, end } = await startOnScreen(browser);
  const signin = await frameAt(screen, '#/signin');
  await signin.getByRole('link', { name: 'Terms of Use' }).click();
  const terms = await frameAt(screen, '/legal/product-legal-terms');
  await expect.poll(() => terms.getByRole('heading').allTextContents()).toEqual(['Terms of Use']);
  await end();
});
