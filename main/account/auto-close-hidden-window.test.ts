import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { installShell, type Sessions, type View } from '#platform/shell';
import { type BrowserShell, createTestShell } from '#platform/shell/browser';
import { SignInStorage } from '../storage/index.ts';
import { readLog } from './account.fixture.ts';
import { AutoCloseHiddenWindow } from './auto-close-hidden-window.ts';
import { forgetAccount, readSignIn } from './sign-in-record.ts';

const dashboard = 'https://one.example/';
const signIn = { id_token: 'id', device_id: 'device' };
const expirationDate = 4e9;
let desktop: BrowserShell;
let page: View;
let run: Promise<unknown>;

beforeEach(() => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  readLog();
  desktop = createTestShell();
  installShell(desktop);
  SignInStorage.getInstance().setModel(signIn);
  run = new AutoCloseHiddenWindow('https://id.example/start', dashboard).run().catch((error: Error) => error.message);
  page = desktop.windows.all()[0]!.page;
});
afterEach(() => {
  // Ends a run that is still waiting. The next one would join it.
  vi.runAllTimers();
  vi.useRealTimers();
});

/** The server sets a cookie. */
function set(name: string, partition: Parameters<Sessions['partition']>[0] = 'persist:quilvane'): Promise<void> {
  const url = 'https://id.example/';
  return desktop.sessions.partition(partition).cookies.set({ url, name, value: `${name}!`, expirationDate });
}

/** Redirects the page as a server would. Returns whether the window allows it. */
function redirect(url: string): boolean {
  return (page as View & { mayFollow(url: string): boolean }).mayFollow(url);
}

test('the run succeeds once both cookies are set, and the redirect to the dashboard closes the window', async () => {
  expect(desktop.windows.all()[0]?.isVisible()).toBe(false);
  await set('other');
  await set('qvn:sess', 'another store');
  await set('XSRF-TOKEN');
  await set('qvn:sess');
  expect(await run).toBe(true);
  expect(readSignIn()).toEqual({ ...signIn, qvn_session: 'qvn:sess!', xsrf_token: 'XSRF-TOKEN!', expirationDate });
  expect(redirect('https://id.example/next')).toBe(true);
  expect(desktop.windows.all()).toHaveLength(1);
  expect(redirect(`${dashboard}?from=id`)).toBe(false);
  expect(desktop.windows.all()).toEqual([]);
  expect(vi.getTimerCount()).toBe(0);
});

test('the page gets a cookie with the device id, even if cookies of an earlier session exist', async () => {
  await set('qvn:sess');
  await expect.poll(() => page.url()).toBe('https://id.example/start');
  const { cookies } = desktop.sessions.partition('persist:quilvane');
  expect(await cookies.get({ url: page.url() })).toContainEqual(
    expect.objectContaining({ name: 'x-device-id', value: 'device' }),
  );
});

test('cookies that are reported after the redirect still count', async () => {
  redirect(dashboard);
  expect(desktop.windows.all()).toEqual([]);
  await set('XSRF-TOKEN');
  await set('qvn:sess');
  expect(await run).toBe(true);
});

test.each([
  ['with the window open', false],
  ['with the window closed', true],
])('the run fails if a cookie is missing, %s', async (_, closes) => {
  await set('XSRF-TOKEN');
  if (closes) redirect(dashboard);
  await vi.advanceTimersByTimeAsync(10_000);
  expect(await run).toContain('did not come in time');
  expect(readSignIn()).toEqual({ ...signIn, xsrf_token: 'XSRF-TOKEN!', expirationDate });
  expect(desktop.windows.all()).toEqual([]);
});

test('a session that starts after the sign-out isn’t stored', async () => {
  forgetAccount();
  await set('XSRF-TOKEN');
  await set('qvn:sess');
  expect(readSignIn()).toEqual({});
  await vi.advanceTimersByTimeAsync(10_000);
  expect(await run).toContain('did not come in time');
});

test('the session of the next teacher replaces one that is still starting, and gets none of its cookies', async () => {
  SignInStorage.getInstance().setModel({ ...signIn, updatedAt: 'later' });
  const next = new AutoCloseHiddenWindow('https://id.example/start', dashboard).run();
  expect(await run).toBe('The teacher has signed in again');
  expect(desktop.windows.all()).toHaveLength(1);
  await set('XSRF-TOKEN');
  await set('qvn:sess');
  expect(await next).toBe(true);
});
