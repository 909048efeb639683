import { expect, test } from 'vitest';
import { CloudStage } from '../cloud.fixture.ts';
import { frameAt } from '../suite.fixture.ts';

const stage = new CloudStage();

test('a failed sign-in shows an error, and the next attempt can succeed', async () => {
  const { cloud } = stage;
  const { screen, end } = await stage.start();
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
  await end();
});
