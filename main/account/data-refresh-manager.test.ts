import { afterAll, beforeAll, beforeEach, expect, test, vi } from 'vitest';
import { Emitter } from '#common';
import { type Cloud, startCloud } from '#platform/cloud';
import { openAccount, readLog, signInWithoutWebSession } from './account.fixture.ts';
import { DataRefreshManager } from './data-refresh-manager.ts';

const tokenPath = '/oidc/oauth2/token';
let cloud: Cloud;

beforeAll(async () => {
  cloud = await startCloud();
});
afterAll(() => cloud.stop());
beforeEach(() => void readLog());

function start() {
  const menu = new Emitter<{ 'on-menu-state-change': [isMenuOpen: boolean] }>();
  const manager = new DataRefreshManager();
  const refreshed = vi.fn();
  manager.on('onUserDataRefreshed', refreshed);
  return { menu, refreshed, started: manager.initialize(menu) };
}

const tokenRequests = () => cloud.requests(tokenPath).length;

test('the start loads the profile, and opening the menu renews the token, at most every ten seconds', async () => {
  cloud.lifetimes.idToken = 3600;
  await signInWithoutWebSession(cloud, openAccount(cloud), cloud.users[0]!);
  const before = tokenRequests();
  const { menu, refreshed, started } = start();
  await started;
  expect(refreshed).toHaveBeenCalledOnce();
  expect(tokenRequests()).toBe(before);

  cloud.lifetimes.idToken = 100;
  await signInWithoutWebSession(cloud, openAccount(cloud), cloud.users[0]!);
  const afterSignIn = tokenRequests();
  menu.emit('on-menu-state-change', true);
  menu.emit('on-menu-state-change', false);
  menu.emit('on-menu-state-change', true);
  await expect.poll(() => tokenRequests()).toBe(afterSignIn + 1);
});

test('without a signed-in teacher, no account data is requested', async () => {
  openAccount(cloud);
  const before = cloud.requests('/profile/graphql').length + tokenRequests();
  const { refreshed, started } = start();
  await started;
  expect(refreshed).not.toHaveBeenCalled();
  expect(cloud.requests('/profile/graphql').length + tokenRequests()).toBe(before);
});
