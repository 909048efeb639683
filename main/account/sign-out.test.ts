import { readFileSync, rmSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { type JWTPayload, SignJWT, UnsecuredJWT } from 'jose';
import { afterAll, afterEach, beforeAll, beforeEach, expect, test, vi } from 'vitest';
import { ProfileLink, type Remover } from '#common';
import { type Cloud, type FailRule, startCloud, type User } from '#platform/cloud';
import { shell } from '#platform/shell';
import { createTestShell } from '#platform/shell/browser';
import { configStorage, setDeploymentSettings } from '../configuration/index.ts';
import { openAccount, readLog, signInWithoutWebSession } from './account.fixture.ts';
import type { IdentityManager } from './identity-manager.ts';
import { sharedSignOutFile } from './shared-sign-out-file.ts';
import { readSignIn } from './sign-in-record.ts';
import { SignOutManager } from './sign-out-manager.ts';

const acknowledgement = '/oidc/device/linked/acknowledge-sign-out';
const keys = '/oidc/.well-known/jwks.json';
let cloud: Cloud;
let maya: User;
let manager: IdentityManager;
let signOuts: SignOutManager;
let file: string;
let log: () => string;
let stopWatching: Remover | undefined;
const signedOut = vi.fn();

beforeAll(async () => {
  cloud = await startCloud();
  maya = cloud.users[0]!;
});
afterAll(async () => {
  await cloud.stop();
  // Requests that the cloud hasn't answered fail now.
  await signOuts.everybodyKnows();
});
beforeEach(async () => {
  log = readLog();
  signedOut.mockReset();
  manager = openAccount(cloud);
  await signInWithoutWebSession(cloud, manager, maya);
  signOuts = new SignOutManager(manager);
  signOuts.on('sign-out', signedOut);
  stopWatching = signOuts.startWatchingFile();
  file = sharedSignOutFile.path;
});
afterEach(() => stopWatching?.());

const read = () => readFileSync(file, 'utf8');
const requests = (path: string) => cloud.requests(path).length;

test.each([
  ['win32', undefined, 'Documents/Quilvane Apps'],
  ['darwin', undefined, 'Library/Application Support/vad.oririrazerezi.shared'],
  ['darwin', 'sandbox', '../../../../Library/Group Containers/TEAM.vad.oririrazerezi.tessaro'],
] as const)('on %s (%s), the sign-out file is where other apps expect it', (platform, container, folder) => {
  openAccount(cloud, createTestShell({ platform }));
  setDeploymentSettings({ appleTeamPrefix: 'TEAM' });
  if (container) vi.stubEnv('APP_SANDBOX_CONTAINER_ID', container);
  expect(sharedSignOutFile.path).toBe(join(shell().application.folder('home'), folder, 'FileWatcher.data'));
  vi.unstubAllEnvs();
});

test('a sign-out token from another app signs the teacher out, once', async () => {
  const token = await cloud.signOutTokenFor(maya);
  const before = requests(acknowledgement);
  writeFileSync(file, token);
  await expect.poll(() => signedOut.mock.calls.length, { timeout: 8000 }).toBe(1);
  await signOuts.everybodyKnows();
  expect([manager.isSignIn(), readSignIn(), requests(acknowledgement) - before]).toEqual([false, {}, 1]);
  rmSync(file);
  await expect.poll(() => log(), { timeout: 8000 }).toContain('File Unlink');
  expect(read()).toBe(token);
  expect(log()).not.toContain(token);
  await signInWithoutWebSession(cloud, manager, maya);
  await signOuts.signOutIfNeeded();
  expect(manager.isSignIn()).toBe(true);
}, 30_000);

const seconds = () => Math.floor(Date.now() / 1000);

test.each<[string, JWTPayload]>([
  ['for another user', { sub: 'elias' }],
  ['from before the sign-in', { iat: 1 }],
  ['for another purpose', { token_use: 'id' }],
  ['for other apps', { signed_in_client_ids: ['other'] }],
  ['without apps', { signed_in_client_ids: undefined }],
  ['that has expired', { exp: 2 }],
  ['of an unknown issuer', { iss: 'http://127.0.0.1:9/oidc' }],
])('a sign-out token %s is ignored', async (_, claims) => {
  writeFileSync(file, await cloud.signOutTokenFor(maya, claims));
  await signOuts.signOutIfNeeded();
  expect(signedOut).not.toHaveBeenCalled();
  expect(manager.isSignIn()).toBe(true);
});

/** A token with valid claims that the identity server hasn't signed. */
async function forge(how: string): Promise<string> {
  const config = configStorage.getActiveConfig()!;
  const claims = { sub: maya.id, token_use: 'sign_out', signed_in_client_ids: [config.CLIENT_ID] };
  const payload = { ...claims, iss: config.ISS_URLS[0], iat: seconds(), exp: seconds() + 60 };
  if (how === 'unsigned') return new UnsecuredJWT(payload).encode();
  const { keys: published } = await (await fetch(`${config.ISS_URLS[0]}/.well-known/jwks.json`)).json();
  const { kid } = published[0];
  // Signed with the published key as a shared secret, to fool a verifier that trusts the token's header.
  const secret = new TextEncoder().encode(JSON.stringify(published[0]));
  const signed = await new SignJWT(payload).setProtectedHeader({ alg: 'HS256', kid }).sign(secret);
  if (how === 'with a shared secret') return signed;
  const [, changed] = signed.split('.');
  const [header, , signature] = (await cloud.signOutTokenFor(maya)).split('.');
  return [header, changed, signature].join('.');
}

test.each(['unsigned', 'with a shared secret', 'with another’s signature'])(
  'a forged sign-out token is ignored: %s',
  async (how) => {
    const token = await forge(how);
    writeFileSync(file, token);
    await signOuts.signOutIfNeeded();
    await signOuts.signOutFromIPCIfNeededWhenAppStarts();
    await signOuts.handleSignOutUrl(`vad.oririrazerezi.tessaro://logout?sign_out_jwt=${token}`);
    expect([signedOut.mock.calls.length, manager.isSignIn()]).toEqual([0, true]);
  },
);

test('a token of an unknown issuer is rejected without requesting its keys', async () => {
  writeFileSync(file, await cloud.signOutTokenFor(maya, { iss: 'http://identity.example/oidc' }));
  const before = requests(keys);
  await signOuts.signOutIfNeeded();
  expect(requests(keys)).toBe(before);
});

test.each([
  ['with a valid sign-in', 3600, 1],
  ['with an expired sign-in', -1, 0],
])('a sign-out made while the suite was closed applies at its next start, %s', async (_, idToken, told) => {
  cloud.lifetimes.idToken = idToken;
  await signInWithoutWebSession(cloud, manager, maya).catch(() => {});
  cloud.lifetimes.idToken = 3600;
  writeFileSync(file, await cloud.signOutTokenFor(maya, { exp: seconds() - 1 }));
  const before = requests(acknowledgement);
  // The file watcher may find the same token at the same time.
  await Promise.all([signOuts.signOutFromIPCIfNeededWhenAppStarts(), signOuts.signOutFromIPCIfNeededWhenAppStarts()]);
  await signOuts.everybodyKnows();
  expect([signedOut.mock.calls.length, requests(acknowledgement) - before]).toEqual([1, told]);
  expect(readSignIn()).toEqual({});
});

/** Signs out as a teacher does: "log out", then the browser's page. */
async function signOutInBrowser(user?: User): Promise<string> {
  const opened = vi.spyOn(shell().application, 'openExternal').mockResolvedValue(true);
  manager.openProfileLink(ProfileLink.LOGOUT);
  return cloud.signOut(opened.mock.lastCall![0], user);
}

test.each([
  ['signed in', () => maya, 0],
  ['not signed in', () => undefined, 1],
  ['signed in as another user', () => cloud.users[1], 0],
])('a sign-out through a browser that is %s also reaches the other apps', async (_, who, removals) => {
  const url = await signOutInBrowser(who());
  const before = requests('/oidc/device/linked');
  await signOuts.handleSignOutUrl(url);
  await signOuts.everybodyKnows();
  expect([signedOut.mock.calls.length, requests('/oidc/device/linked') - before]).toEqual([1, removals]);
  expect(readSignIn()).toEqual({});
  expect(read().split('.')).toHaveLength(3);
  expect(signOuts.getPersistedData()).toBe(read());
  expect(log()).not.toContain(read());
});

test.each([
  ['without parameters', ''],
  ['that requests the removal of the device', '?delete_api_required=true'],
])('a sign-out link %s is ignored if the suite hasn’t opened the sign-out page', async (_, query) => {
  const before = cloud.requests().length;
  await signOuts.handleSignOutUrl(`vad.oririrazerezi.tessaro://logout${query}`);
  expect([signedOut.mock.calls.length, manager.isSignIn(), cloud.requests().length - before]).toEqual([0, true, 0]);
});

test('a sign-out link with a valid token works without the sign-out page', async () => {
  const token = await cloud.signOutTokenFor(maya);
  await signOuts.handleSignOutUrl(`vad.oririrazerezi.tessaro://logout?sign_out_jwt=${token}&delete_api_required=false`);
  expect(signedOut).toHaveBeenCalledOnce();
  await signOuts.everybodyKnows();
});

test.each<[string, FailRule]>([
  ['a cloud that has already removed the device', { answer: 404 }],
  ['a cloud that doesn’t respond', { answer: 'silence' }],
])('%s doesn’t prevent a sign-out', async (_, rule) => {
  const url = await signOutInBrowser();
  const before = requests('/oidc/device/linked');
  cloud.fail({ ...rule, path: '/oidc/device/linked', times: 1 });
  await signOuts.handleSignOutUrl(url);
  expect([signedOut.mock.calls.length, readSignIn()]).toEqual([1, {}]);
  await expect.poll(() => requests('/oidc/device/linked')).toBe(before + 1);
});

test('a token that can’t be verified is discarded, and the teacher is still signed out', async () => {
  const url = await signOutInBrowser(maya);
  const takeBack = cloud.fail({ answer: 503, path: keys });
  await signOuts.handleSignOutUrl(url);
  await signOuts.everybodyKnows();
  takeBack();
  expect([signedOut.mock.calls.length, manager.isSignIn(), read()]).toEqual([1, false, '']);
});

test('after the teacher cancels a sign-out in the browser, a sign-out link is ignored', async () => {
  const url = await signOutInBrowser();
  manager.cancelSignOut();
  await signOuts.handleSignOutUrl(url);
  expect([signedOut.mock.calls.length, manager.isSignIn()]).toEqual([0, true]);
});
