import type { Page } from 'playwright-core';
import { expect, test } from 'vitest';
import { CloudStage } from '../cloud.fixture.ts';
import { frameAt } from '../suite.fixture.ts';

const stage = new CloudStage();
const token = '/oidc/oauth2/token';

/** Signs in by hand. The browser may still show the page of an earlier try. */
async function signIn(screen: Page): Promise<void> {
  const logins = () => screen.frames().filter((frame) => frame.url().includes('oauth2/authorize'));
  const before = logins().length;
  await (await frameAt(screen, '#/signin')).getByRole('button', { name: 'Sign in' }).click();
  await expect.poll(() => logins().length).toBeGreaterThan(before);
  await logins().at(-1)!.getByRole('button', { name: stage.cloud.users[0]!.displayName }).click();
}

test('a failed sign-in shows an error, and the next attempt can succeed', async () => {
  const { screen, end } = await stage.start();
  const signin = await frameAt(screen, '#/signin');
  const mend = stage.cloud.fail({ path: token, answer: 503 });
  await signIn(screen);
  await signin.getByRole('alert', { name: 'Could not sign in' }).waitFor();
  mend();
  await signin.getByRole('button', { name: 'Start again' }).click();
  await signIn(screen);
  await expect.poll(() => screen.frames().includes(signin), { timeout: 20_000 }).toBe(false);
  await end();
});

test('when the cloud doesn’t answer, the next try signs in without waiting for the first one', async () => {
  const { screen, end } = await stage.start();
  const signin = await frameAt(screen, '#/signin');
  const mend = stage.cloud.fail({ path: token, answer: 'silence' });
  await signIn(screen);
  await expect.poll(() => stage.cloud.requests(token).length, { timeout: 20_000 }).toBe(1);
  mend();
  await signin.getByRole('button', { name: 'Start again' }).click();
  await signIn(screen);
  await expect.poll(() => screen.frames().includes(signin), { timeout: 20_000 }).toBe(false);
  await end();
});
