import { existsSync, mkdirSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { CloudStage } from '../cloud.fixture.ts';
import { frameAt, newUserData, signInBefore } from '../suite.fixture.ts';

const stage = new CloudStage();

test('the launcher starts the Corvela receiver, and says where to get it while it is missing', async () => {
  const userData = newUserData();
  signInBefore(userData);
  const { screen, end } = await stage.start(['--as=win32'], userData);
  const menu = await frameAt(screen, '#/');
  await menu.locator('#AppCorvela').click();
  await menu.getByText('Get Corvela for Windows').waitFor();
  await menu.getByText('Quilvane website').click();
  await frameAt(screen, '/downloads/');

  // What stands in for the receiver is a shell script, which Windows doesn't run.
  if (process.platform === 'win32') return end();

  // The home of these runs is their user-data folder.
  const folder = join(userData, 'AppData/Local/Programs/corvelareceiver');
  mkdirSync(folder, { recursive: true });
  const started = join(folder, 'started');
  writeFileSync(join(folder, 'Corvela Receiver.exe'), `#!/bin/sh\ntouch "${started}"\n`, { mode: 0o755 });
  await screen.getByLabel('Taskbar').getByRole('button', { name: 'Quilvane Tessaro' }).first().click();
  await menu.locator('.UtilityBelt.open').waitFor();
  await menu.locator('#AppCorvela').click();
  await expect.poll(() => existsSync(started)).toBe(true);
  await menu.locator('.UtilityBelt.open').waitFor({ state: 'hidden' });
  await end();
});
