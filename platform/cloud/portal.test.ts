import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { Client } from './client.fixture.ts';
import { type Cloud, startCloud, type User } from './index.ts';

/** Stands in for the built apps. */
const webPages = mkdtempSync(join(tmpdir(), 'tessaro-web-pages-'));
let cloud: Cloud;
let maya: User;
let elias: User;

beforeAll(async () => {
  for (const app of ['spinner', 'timer']) {
    mkdirSync(join(webPages, app));
    writeFileSync(join(webPages, app, 'index.html'), app);
  }
  cloud = await startCloud({ webPages });
  [maya, elias] = cloud.users as [User, User];
});

afterAll(async () => {
  await cloud.stop();
  rmSync(webPages, { recursive: true });
});

const detailsQuery = `query getOrgDetails($id: String!) {
  getOrgDetails(id: $id) { id name city region postalCode country userCount domains { name } }
  countriesList { countryCode name }
}`;
const profileQuery = `query getUserProfile { getUserProfile {
  id email displayName firstName lastName publicName favoriteColor marketingOptIn defaultOrgPrn EULA countryCode
  languageCode json jobTitle
  panelPreference { wallpaperUrl json favoriteApps palmRejection brightness volume }
  avatar { preSignedUrl preSignedUrlTtl }
  flaggedForDeletion shouldPromptForCloudDriveSetup accountType
} }`;

test('one teacher has three organisations and sees their details, the other only the public one', async () => {
  const seen = async (user: User) => {
    const page = await openPage(user);
    const { data } = await page.ask('/profile/graphql', { query: profileQuery });
    const found = await page.ask('/identity/user/permissions');
    return Promise.all(
      found.map(async ({ org }: { org: { id: string; prn: string; name: string } }) => {
        const details = await page.ask('/portal/graphql', { query: detailsQuery, variables: { id: org.id } });
        const roles = await page.ask(`/identity/user/roles/organization/${org.id}`);
        const isDefault = org.prn === data.getUserProfile.defaultOrgPrn;
        return [org.name, isDefault, details.data.getOrgDetails?.userCount, roles.length];
      }),
    );
  };
  expect(await seen(maya)).toEqual([
    ['Brookfield School', true, 1, 2],
    ['Lakeside Academy', false, 1, 2],
    ['Quilvane Public', false, 2, 1],
  ]);
  expect(await seen(elias)).toEqual([['Quilvane Public', true, undefined, 1]]);
});

test('every app and page that the portal links to exists', async () => {
  const page = await openPage(maya);
  const apps: Record<string, string>[] = await page.ask('/identity/user/apps');
  expect(new Set(apps.map(({ launchStyle }) => launchStyle)).size).toBe(3);
  expect(apps.filter(({ isPartnerApp }) => isPartnerApp)).toHaveLength(1);
  const { ONE_URL } = page.client.entry;
  const { port } = new URL(ONE_URL);
  const portal = ['/request', '/account', '/eula', '/opensourcesoftwareandcookies', '/cookie-policy'];
  const addresses = [
    ...apps.flatMap(({ loginUrl, iconUrl }) => [loginUrl, iconUrl]).filter((address) => address !== ''),
    ...portal.map((path) => `${ONE_URL}${path}?lang=de`),
    `http://support.cloud.localhost:${port}/s/contact-us?language=de`,
    `http://www.cloud.localhost:${port}/legal/privacy-policy/`,
  ] as string[];
  const headers = { cookie: page.cookie };
  const missing = await Promise.all(
    // The addresses of the Spinner and the Timer redirect to pages that this cloud doesn't have.
    addresses.map(async (address) =>
      [200, 303].includes((await fetch(address, { headers, redirect: 'manual' })).status) ? [] : [address],
    ),
  );
  expect(missing.flat()).toEqual([]);
});

test('a masquerade session can be started and ended once, and no user is signed in afterwards', async () => {
  const started = await control({ masquerade: maya.id });
  expect(started.headers.get('location')).toContain('orgSupportOrgId=');
  const cookies = cookiesOf(started);
  const { client, ...page } = pageWith(new Client(cloud), cookies);
  const [{ org }] = await page.ask('/identity/user/permissions');
  const roles = () => page.ask(`/identity/user/roles/organization/${org.id}`);
  expect(await roles()).toHaveLength(2);

  const end = () => fetch(`${client.entry.OIDC_URL}/oidc/masquerade`, { method: 'DELETE', headers: page.headers });
  const ended = await end();
  expect([ended.status, cookiesOf(ended)]).toEqual([204, { 'qvn:masquerade': '' }]);
  const again = await end();
  expect([again.status, (await again.json()).errorCode]).toEqual([404, 'current.session.masquerade.not.found']);
  expect(await roles()).toMatchObject({ errorCode: 'QUILVANE.IDENTITY.MASQUERADE.SESSION.NOT.FOUND' });

  const back = (token: string) =>
    fetch(`${client.entry.ONE_URL}/org-support/masquerade/${token}`, { headers: page.headers });
  expect(cookiesOf(await back('x'))).toEqual({});
  expect(cookiesOf(await back(cookies['XSRF-TOKEN']!))).toMatchObject({ 'qvn:sess': '', 'XSRF-TOKEN': '' });
  expect(await page.ask('/identity/user/permissions')).toMatchObject({ errorCode: 'quilvane.auth.invalid.session' });
  expect(JSON.stringify(cloud.requests().map(({ path }) => path))).not.toContain(cookies['XSRF-TOKEN']);
});

test('a sign-in after a masquerade session removes the cookies of that session', async () => {
  const { headers } = pageWith(new Client(cloud), cookiesOf(await control({ masquerade: maya.id })));
  const login = `${new Client(cloud).entry.OIDC_URL}/oidc/login`;
  const signedIn = await fetch(login, {
    method: 'POST',
    headers: { cookie: headers.cookie },
    body: new URLSearchParams({ proof: await formProof(), account: elias.id }),
    redirect: 'manual',
  });
  expect(cookiesOf(signedIn)).toEqual({
    'qvn:masquerade': '',
    'qvn:user': '',
    'qvn:sess': expect.stringMatching(/./),
    'XSRF-TOKEN': expect.stringMatching(/./),
  });
});

test('the control page can end web sessions, and maintenance has its own error code', async () => {
  const page = await openPage(elias);
  cloud.fail({ answer: 503, path: '/identity/user/apps', times: 1 });
  expect(await page.ask('/identity/user/apps')).toMatchObject({ errorCode: 'quilvane.maintenance' });
  await control({ 'end-sessions': elias.id });
  expect(await page.ask('/identity/user/apps')).toMatchObject({ errorCode: 'quilvane.auth.invalid.session' });
});

test('a web app can sign in and out only with its own redirect address', async () => {
  const { OIDC_URL, WEB_CLIENT_ID, WEB_REDIRECT_URL } = new Client(cloud).entry;
  const login = (address: string, id = WEB_CLIENT_ID) =>
    `${OIDC_URL}/oidc/login?client_id=${id}&redirect_uri=${address}&response_type=code&state=expired%3Dtrue`;
  const logout = (address: string) => `${OIDC_URL}/oidc/logout?client_id=${WEB_CLIENT_ID}&logout_uri=${address}`;
  const back = new URL(await cloud.signIn(login(WEB_REDIRECT_URL), maya));
  expect(back.origin + back.pathname).toBe(WEB_REDIRECT_URL);
  expect(back.searchParams.get('state')).toBe('expired=true');
  expect(await cloud.signOut(logout(WEB_REDIRECT_URL), maya)).toBe(WEB_REDIRECT_URL);

  const elsewhere = 'https://evil.example/';
  const refused = [login(elsewhere), login(''), login(WEB_REDIRECT_URL, 'x'), logout(elsewhere), logout('')];
  const statuses = await Promise.all(refused.map(async (address) => (await fetch(address)).status));
  expect(statuses).toEqual(refused.map(() => 400));
});

/** Presses a button of the control page. */
async function control(fields: Record<string, string>): Promise<Response> {
  const body = new URLSearchParams({ proof: await formProof(), ...fields });
  return fetch(cloud.address, { method: 'POST', body, redirect: 'manual' });
}

async function formProof(): Promise<string> {
  return /name="proof" value="([^"]+)"/.exec(await (await fetch(cloud.address)).text())![1]!;
}

function cookiesOf(answer: Response): Record<string, string> {
  return Object.fromEntries(answer.headers.getSetCookie().map((one) => /^([^=]+)=([^;]*)/.exec(one)!.slice(1, 3)));
}

/** Opens a page of the web portal where a user is signed in. */
async function openPage(user: User) {
  const client = await new Client(cloud).signIn(user);
  return pageWith(client, (await client.openWebSession()).cookies);
}

function pageWith(client: Client, cookies: Record<string, string>) {
  const cookie = Object.entries(cookies)
    .map((pair) => pair.join('='))
    .join('; ');
  const headers = { cookie, authorization: cookies['XSRF-TOKEN']!, 'x-api-key': client.entry.WEB_API_KEY };
  const ask = async (path: string, body?: unknown) => {
    const sent = body === undefined ? {} : { method: 'POST', body: JSON.stringify(body) };
    return (await fetch(`${client.entry.API_URL}${path}`, { headers, ...sent })).json();
  };
  return { client, cookie, headers, ask };
}
