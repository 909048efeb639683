import { expect, test } from 'vitest';
import { URL_SCHEME } from '#common';
import { CloudStage } from '../cloud.fixture.ts';
import { RunningDesktop } from './desktop.fixture.ts';

/** Its browser is the teacher's own, in which she signs in. */
const stage = new CloudStage();

async function signIn(desktop: RunningDesktop): Promise<void> {
  const signin = await desktop.page('#/signin');
  await signin.getByRole('button', { name: 'Sign in' }).click();
  await expect.poll(async () => (await desktop.do('state')).opened.length).toBeGreaterThan(0);
  const login = await stage.browser.newPage();
  const handedOver = new Promise<string>((resolve) => {
    login.on('response', (response) => {
      const { location = '' } = response.headers();
      if (location.startsWith(`${URL_SCHEME}:`)) resolve(location);
    });
  });
  await login.goto((await desktop.do('state')).opened.at(-1)!);
  await login.getByRole('button', { name: stage.cloud.users[0]!.displayName }).click();
  await desktop.do('startAgain', await handedOver);
  await login.close();
}

test.each(['win32', 'darwin'])(
  'a teacher signs in with her browser and has her bar, by the rules of %s',
  async (platform) => {
    const desktop = await RunningDesktop.start([`--as=${platform}`, `--settings=${stage.cloud.settingsFile}`]);
    await signIn(desktop);
    await desktop.page('index.html#/');
    await expect
      .poll(async () => (await desktop.do('state')).windows.map(({ url }) => url.split('#')[1]))
      .toEqual(['/']);
    console.log(JSON.stringify(await desktop.do('state')));
    await desktop.stop();
  },
);
