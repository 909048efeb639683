import { expect, test } from 'vitest';
import { RunningDesktop } from './desktop.fixture.ts';

test('the suite starts with its sign-in window', async () => {
  const desktop = await RunningDesktop.start();
  const signin = await desktop.page('#/signin');
  await signin.getByRole('button', { name: 'Sign in' }).waitFor();
  expect(await desktop.window('#/signin')).toMatchObject({ isVisible: true });
  await desktop.stop();
});
