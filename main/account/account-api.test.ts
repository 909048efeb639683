import { afterAll, beforeAll, beforeEach, expect, test } from 'vitest';
import { type Cloud, type FailRule, startCloud, type User } from '#platform/cloud';
import { createTestShell } from '#platform/shell/browser';
import { configStorage } from '../configuration/index.ts';
import { UserProfileStorage } from '../storage/index.ts';
import { openAccount, readLog, signInWithoutWebSession } from './account.fixture.ts';
import { getConfig, getPanelAppPreference, getUserProfile, updatePanelAppPreference } from './account-api.ts';
import type { IdentityManager } from './identity-manager.ts';

let cloud: Cloud;
let maya: User;
let manager: IdentityManager;
let log: () => string;

beforeAll(async () => {
  cloud = await startCloud();
  maya = cloud.users[0]!;
});
afterAll(() => cloud.stop());
beforeEach(async () => {
  log = readLog();
  manager = openAccount(cloud);
  await signInWithoutWebSession(cloud, manager, maya);
});

test('the profile is stored, and doesn’t appear in the log', () => {
  const { id: userId, email, displayName } = maya;
  const profile = UserProfileStorage.getInstance().getModel();
  expect(profile).toMatchObject({ version: 1, userId, email, displayName, preSignedUrl: expect.any(String) });
  for (const secret of [userId, email, displayName]) expect(log()).not.toContain(secret);
});

test.each<[string, FailRule]>([
  ['errors and no data', { answer: 'graphql-errors' }],
  ['no profile', { answer: 200, body: { data: { getUserProfile: null } } }],
  ['no name', { answer: 200, body: { errors: [{}], data: { getUserProfile: { id: 'maya', displayName: null } } } }],
  ['invalid data', { answer: 200, body: 'busy' }],
])('after a response with %s, the stored profile is kept', async (_, rule) => {
  const before = UserProfileStorage.getInstance().getModel();
  cloud.fail({ ...rule, path: '/profile/graphql', times: 1 });
  await expect(getUserProfile()).rejects.toThrow('no profile');
  expect(UserProfileStorage.getInstance().getModel()).toEqual(before);
  expect(manager.isSignIn()).toBe(true);
});

test('a profile that arrives after the sign-out isn’t stored', async () => {
  cloud.fail({ answer: 'slow', delay: 100, path: '/profile/graphql', times: 1 });
  const profile = getUserProfile();
  manager.cleanStorageWhenSignOut();
  await expect(profile).rejects.toThrow('meanwhile');
  expect(UserProfileStorage.getInstance().getModel()).toBeNull();
});

test('each app has its own preferences', async () => {
  expect(await getPanelAppPreference()).toBeUndefined();
  await updatePanelAppPreference({ lists: [1] }, 'vov.eruduzuvarira.veruvav');
  expect(await getPanelAppPreference()).toBeUndefined();
  expect(await getPanelAppPreference('vov.eruduzuvarira.veruvav')).toEqual({ lists: [1] });
  expect(await updatePanelAppPreference({ pen: 'red', nested: { a: [1] } })).toEqual({
    pen: 'red',
    nested: { a: [1] },
  });
  expect(await getPanelAppPreference()).toEqual({ pen: 'red', nested: { a: [1] } });
  const asText = { data: { getPanelAppPreference: { json: '{"pen":"red"}' } } };
  cloud.fail({ answer: 200, body: asText, path: '/profile/graphql', times: 1 });
  expect(await getPanelAppPreference()).toEqual({ pen: 'red' });
  cloud.fail({ answer: 'graphql-errors', path: '/profile/graphql', times: 1 });
  expect(await updatePanelAppPreference({ pen: 'blue' })).toBeUndefined();
});

test.each<[string, FailRule, object]>([
  ['an account that can’t be read', { answer: 'graphql-errors' }, {}],
  ['a network’s own login page', { answer: 200, body: '<html>Log in</html>' }, {}],
  ['a server error', { answer: 503 }, { status: 503 }],
  ['a broken connection', { answer: 'hang-up' }, { code: 'ERR_NETWORK' }],
])('%s doesn’t count as an account without preferences', async (_, rule, error) => {
  cloud.fail({ ...rule, path: '/profile/graphql', times: 1 });
  await expect(getPanelAppPreference()).rejects.toMatchObject(error);
});

test('a teacher can register for the pilot, and a failure returns null', async () => {
  expect(await manager.registerInterest()).toMatchObject({ profileId: maya.id });
  expect(log()).not.toContain(maya.id);
  cloud.fail({ answer: 503, path: '/tessaro/graphql', times: 1 });
  expect(await manager.registerInterest()).toBeNull();
});

test('each platform has its own telemetry configuration, even before a sign-in', async () => {
  const ids: unknown[] = [];
  for (const platform of ['darwin', 'win32'] as const) {
    openAccount(cloud, createTestShell({ platform }));
    expect(configStorage.getActiveConfig()).toBeUndefined();
    const { apiSecret, measurementId } = (await getConfig())!;
    expect(log()).not.toContain(apiSecret);
    ids.push(measurementId);
  }
  expect(new Set(ids).size).toBe(2);
  cloud.fail({ answer: 200, body: { data: { getConfig: {} } }, path: '/tessaro/public/graphql', times: 1 });
  expect(await getConfig()).toBeUndefined();
});
