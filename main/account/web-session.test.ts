import { beforeEach, expect, test, vi } from 'vitest';
import { installShell, type OutgoingRequest, type Session } from '#platform/shell';
import { createTestShell } from '#platform/shell/browser';
import { configStorage } from '../configuration/index.ts';
import { SignInStorage } from '../storage/index.ts';
import { addAuthApiInterceptor, authCookies, setAuthCookies } from './web-session.ts';

const now = 1_800_000_000_000;
const signIn = {
  id_token: 'id',
  xsrf_token: 'x',
  qvn_session: 'q',
  device_id: 'd',
  expirationDate: now / 1000 + 86400,
};
const headers = { authorization: 'X', Accept: '*/*' };
const withSession = { authorization: 'x', Accept: '*/*', Cookie: 'XSRF-TOKEN=x; qvn:sess=q' };
const authorizeDeskhostBrowser = vi.fn(async () => {});

beforeEach(() => {
  vi.useFakeTimers({ now, toFake: ['Date'] });
  vi.spyOn(console, 'log').mockReturnValue();
  vi.spyOn(console, 'error').mockReturnValue();
  installShell(createTestShell());
  configStorage.setModel({
    region: 'r',
    tessaroConfigs: {
      config: [{ REGION: 'r', OIDC_URL: 'https://id.example', API_URL: 'https://api.example/v1' }],
    },
  });
  SignInStorage.getInstance().setModel(signIn);
  authorizeDeskhostBrowser.mockReset();
});

/** Returns the headers with which a request is sent. */
async function send(url: string, pageId: number | undefined = 1): Promise<Record<string, string>> {
  return intercept()({ url, pageId } as OutgoingRequest, headers);
}

function intercept(): Parameters<Session['beforeHeaders']>[0] {
  let hook: Parameters<Session['beforeHeaders']>[0] | undefined;
  const session = {
    beforeHeaders(given) {
      hook = given;
      return () => {};
    },
  } as Partial<Session> as Session;
  addAuthApiInterceptor(session, { needsSession: (page) => page === 1, authorizeDeskhostBrowser });
  return hook!;
}

test.each([
  ['the API', 'https://api.example/v1/profile/graphql?x=1', 1, withSession],
  ['the API for a page that needs no session', 'https://api.example/v1/profile/graphql', 2, headers],
  ['another path', 'https://api.example/v10/', 1, headers],
  ['a path that leaves the API', 'https://api.example/v1/../', 1, headers],
  ['a server whose name begins like the API’s', 'https://api.example.evil.example/v1/', 1, headers],
  ['a user name that looks like the API', 'https://api.example@evil.example/v1/', 1, headers],
  ['another scheme', 'http://api.example/v1/', 1, headers],
])('only requests to the API get the session: %s', async (_, url, pageId, expected) =>
  expect(await send(url, pageId)).toEqual(expected),
);

test.each([
  ['is kept 31 minutes before its end', { expirationDate: now / 1000 + 31 * 60 }, 0],
  ['is renewed 29 minutes before its end', { expirationDate: now / 1000 + 29 * 60 }, 1],
  ['without an end date is renewed', { expirationDate: undefined }, 1],
  ['with a missing cookie is renewed', { qvn_session: undefined }, 1],
])('a session %s', async (_, change, renewals) => {
  SignInStorage.getInstance().updateModel(change);
  authorizeDeskhostBrowser.mockImplementation(async () => {
    SignInStorage.getInstance().updateModel(signIn);
  });
  expect(await send('https://api.example/v1/')).toEqual(withSession);
  expect(authorizeDeskhostBrowser).toHaveBeenCalledTimes(renewals);
});

test('parallel requests share one new session, and later requests can renew it again', async () => {
  const hook = intercept();
  const ask = () => hook({ url: 'https://api.example/v1/', pageId: 1 } as OutgoingRequest, headers);
  for (const renewals of [1, 2]) {
    SignInStorage.getInstance().updateModel({ qvn_session: undefined });
    authorizeDeskhostBrowser.mockImplementation(async () => {
      await new Promise((resolve) => setTimeout(resolve, 5));
      SignInStorage.getInstance().updateModel(signIn);
    });
    expect(await Promise.all([ask(), ask()])).toEqual([withSession, withSession]);
    expect(authorizeDeskhostBrowser).toHaveBeenCalledTimes(renewals);
  }
});

test('if no session can be started, the request is sent unchanged', async () => {
  SignInStorage.getInstance().delete();
  authorizeDeskhostBrowser.mockRejectedValue(new Error('offline'));
  expect(await send('https://api.example/v1/')).toEqual(headers);
});

test.each([
  ['https://p.q.r.s/path', ['.r.s', '.q.r.s', '.r.s'], true],
  ['http://localhost:1/', ['.localhost', '.localhost', '.localhost'], false],
])('the session cookies for %s', (url, domains, secure) => {
  const cookies = authCookies({ ...signIn, expirationDate: undefined }, url, now);
  expect(cookies.map(({ name, value }) => `${name}=${value}`)).toEqual(['XSRF-TOKEN=x', 'qvn:sess=q', 'x-device-id=d']);
  expect(cookies.map(({ domain }) => domain)).toEqual(domains);
  expect(cookies.map(({ httpOnly }) => httpOnly)).toEqual([false, true, false]);
  expect(cookies.every((cookie) => cookie.secure === secure && cookie.sameSite === 'none')).toBe(true);
  const month = now / 1000 + 30 * 86400;
  expect(cookies.map(({ expirationDate }) => expirationDate)).toEqual([month, month, undefined]);
});

test('missing values don’t become cookies', async () => {
  const { cookies } = createTestShell().sessions.default;
  SignInStorage.getInstance().setModel({ device_id: 'd' });
  await setAuthCookies(cookies, 'https://id.region.cloud.example/');
  expect(await cookies.get({})).toMatchObject([{ name: 'x-device-id', domain: '.cloud.example' }]);
});
