import { expect, test } from 'vitest';
import { CloudStage } from './cloud.fixture.ts';
import { frameAt } from './suite.fixture.ts';

const stage = new CloudStage();

test.each(['win32', 'darwin'])(
  '%s: the panel’s buttons toggle the launcher and open the whiteboard',
  async (platform) => {
    const { screen, launcher: menu, end } = await stage.startSignedIn([`--as=${platform}`]);
    const isOpen = () => menu.locator('.UtilityBelt.open').count();
    const choose = async (label: string) => {
      await screen.getByRole('button', { name: 'Displays and power' }).click();
      await screen.getByRole('menuitem', { name: 'Panel', exact: true }).hover();
      await screen.getByRole('menuitem', { name: label }).click();
    };
    await choose('Plug it in');
    for (const wanted of [1, 0, 1]) {
      await expect
        .poll(
          async () => {
            if ((await isOpen()) !== wanted) await choose('Press the Orrin button');
            return isOpen();
          },
          { timeout: 20_000, interval: 1500 },
        )
        .toBe(wanted);
    }
    await choose('Press the multi-function button');
    await frameAt(screen, '//whiteboard.');
    await end();
  },
);
