import { rmSync } from 'node:fs';
import type { Page } from 'playwright-core';
import { expect, test } from 'vitest';
import type { BridgedWindow } from '#bridge';
import { CloudStage } from '../cloud.fixture.ts';
import { frameAt, newUserData, startAgain } from '../suite.fixture.ts';

const stage = new CloudStage();

const soon = <Seen>(look: () => Seen) => expect.poll(look, { timeout: 20_000 });

/** The routes of the suite's windows on the screen. */
function routes(screen: Page): string[] {
  const pages = screen.frames().filter((frame) => frame.url().includes('index.html#'));
  return pages.map((frame) => frame.url().split('#')[1]!);
}

/** Where the sign-in window stands on the desktop; nothing while it can't be seen. */
function place(screen: Page): Promise<number[] | undefined> {
  return screen.evaluate(() => {
    const window = document.querySelector<HTMLElement>('section[aria-label="Quilvane Tessaro"][aria-hidden="false"]');
    return window ? [Number.parseInt(window.style.left, 10), Number.parseInt(window.style.top, 10)] : undefined;
  });
}

const teacher = () => stage.cloud.users[0]!;

test('a teacher signs in, stays signed in over a restart, and signs out elsewhere and here', async () => {
  const userData = newUserData();
  const first = await stage.start([], userData);
  await stage.signIn(first.screen);
  await first.end();

  const { screen, end } = await stage.start([], userData);
  await soon(() => routes(screen)).toEqual(['/']);
  const token = await stage.cloud.signOutTokenFor(teacher());
  await startAgain(userData, [`vad.oririrazerezi.tessaro://logout?sign_out_jwt=${token}`]);
  await soon(() => routes(screen)).toEqual(['/signin']);

  await stage.signIn(screen);
  const menu = await frameAt(screen, '#/');
  await menu.evaluate(() => (window as BridgedWindow).deskhost?.openProfileLink('logout'));
  await (await frameAt(screen, 'logout')).getByRole('button', { name: 'Sign out' }).click();
  await soon(() => routes(screen)).toEqual(['/signin']);
  await end();
  rmSync(userData, { recursive: true, force: true });
});

test('macOS: the sign-in window stands in the middle, comes back by the dock, and moves to a new display', async () => {
  const { screen, end } = await stage.start(['--as=darwin', '--displays=1280x800']);
  await soon(() => place(screen)).toEqual([160, 151]);
  const press = (name: string, role: 'button' | 'menuitem' = 'button') => screen.getByRole(role, { name }).click();
  await press('Close');
  await soon(() => place(screen)).toBeUndefined();
  await screen.getByRole('navigation', { name: 'Dock' }).getByRole('button', { name: 'Tessaro' }).click();
  await soon(() => place(screen)).toEqual([160, 151]);
  await press('Displays and power');
  await press('Add a display', 'menuitem');
  await press('1280 × 720', 'menuitem');
  await soon(() => place(screen)).toEqual([1440, 149]);
  await end();
});
