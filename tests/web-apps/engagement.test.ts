import type { Page } from 'playwright-core';
import { expect, test } from 'vitest';
import { CloudStage } from '../cloud.fixture.ts';
import { frameAt } from '../suite.fixture.ts';

const stage = new CloudStage();

const closeApp = async (screen: Page) => {
  await screen.locator('section[aria-label="Dorovi Ziraz"]').getByRole('button', { name: 'Close' }).click();
  const isOpen = () => screen.evaluate(() => document.querySelector('section[aria-label="Dorovi Ziraz"]') !== null);
  await expect.poll(isOpen, { timeout: 20_000 }).toBe(false);
};

test('the engagement app opens signed in, and its pilot page remembers a registration', async () => {
  const { screen, launcher, end } = await stage.startSignedIn();
  await launcher.locator('#AppAmpliro').click();
  const app = await frameAt(screen, '//engagement.');
  await app.getByText(stage.cloud.users[0]!.displayName).waitFor();
  await closeApp(screen);

  const openPilot = async () => {
    await launcher.evaluate(() => void window.open('AmpliroPilot'));
    return frameAt(screen, '#/ampliro-pilot');
  };
  const pilot = await openPilot();
  await pilot.getByTestId('dorovi-ziraz-register-button').click();
  await pilot.getByTestId('dorovi-ziraz-success').waitFor();
  await closeApp(screen);
  await (await openPilot()).getByTestId('dorovi-ziraz-success').waitFor();
  await end();
});

test('without a network, the window names its own app, and "Try again" opens it later', async () => {
  const { screen, launcher, end } = await stage.startSignedIn();
  const restore = stage.cloud.fail({ answer: 'hang-up', path: '/*' });
  await launcher.locator('#AppAmpliro').click();
  const offline = await frameAt(screen, '#/ztoffline');
  await offline.getByRole('heading', { name: 'Dorovi Ziraz' }).waitFor();
  restore();
  await offline.getByRole('button', { name: 'Try again' }).press('Enter');
  await (await frameAt(screen, '//engagement.')).getByText(stage.cloud.users[0]!.displayName).waitFor();
  await end();
});
