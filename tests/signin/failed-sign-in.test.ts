import type { Browser } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { type Cloud, startCloud } from '#platform/cloud';
import { frameAt, openBrowser, RunningSuite } from '../suite.fixture.ts';

let cloud: Cloud;
let browser: Browser;
beforeAll(async () => {
  [cloud, browser] = await Promise.all([startCloud(), openBrowser()]);
});
afterAll(async () => {
  await browser?.close();
  await cloud?.stop();
});

test('when the cloud gives no token the page says so, and the next try signs in', async () => {
  const suite = await RunningSuite.start([`--settings=${cloud.settingsFile}`]);
  const screen = await browser.newPage({ viewport: { width: 1400, height: 800 } });
  await screen.goto(suite.address);
  const signin = await frameAt(screen, '#/signin');
  const logins = () => screen.frames().filter((frame) => frame.url().includes('oauth2/authorize'));
  const signIn = async () => {
    // The browser may still show the page of the last try.
    const before = logins().length;
    await signin.getByRole('button', { name: 'Sign in' }).click();
    await expect.poll(() => logins().length, { timeout: 20_000 }).toBeGreaterThan(before);
    await logins().at(-1)!.getByRole('button', { name: cloud.users[0]!.displayName }).click();
  };

  const mend = cloud.fail({ path: '/oidc/oauth2/token', answer: 503 });
  await signIn();
  await signin.getByRole('alert', { name: 'Could not sign in' }).waitFor();
  mend();
  await signin.getByRole('button', { name: 'Start again' }).click();
  await signIn();
  await expect.poll(() => screen.frames().includes(signin), { timeout: 20_000 }).toBe(false);
  await screen.close();
  await suite.stop();
});
