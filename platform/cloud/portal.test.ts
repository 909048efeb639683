import { afterAll, beforeAll, expect, test } from 'vitest';
import { Client } from './client.fixture.ts';
import { type Cloud, startCloud, type User } from './index.ts';

let cloud: Cloud;
let maya: User;
let elias: User;

beforeAll(async () => {
  cloud = await startCloud();
  [maya, elias] = cloud.users as [User, User];
});

afterAll(() => cloud.stop());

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

test('every entry of the app list, and every page that the frame leads to, is there', async () => {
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
    addresses.map(async (address) => ((await fetch(address, { headers })).status === 200 ? [] : [address])),
  );
  expect(missing.flat()).toEqual([]);
});

/** A page of the web portal where somebody is signed in. */
async function openPage(user: User) {
  const client = await new Client(cloud).signIn(user);
  const { cookies } = await client.openWebSession();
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
