// @vitest-environment jsdom
import { expect, test } from 'vitest';
import { noOrganisation, type OrgPermission, PUBLIC_ORG_PRN } from './org-permission.ts';
import { getOrgOptions, isPublicOnlyUser, pickDefaultOrg } from './organisations.ts';
import { getCurrentApp, requiresAuth } from './portal-apps.ts';

// No list is given, so the built-in table decides. Two of its rows share the address
// /resource-library, and the later one, Org Support, wins. A path that matches no row gives
// "common".
test.each([
  ['/', 'common'],
  ['/spinner', 'Spinner'],
  ['/spinner/deeper', 'Spinner'],
  ['/timer', 'Timer'],
  ['/resource-library/x', 'Org Support'],
  ['/account/profile', 'common'],
  ['/anything', 'common'],
])('the path %s belongs to %s', (path, app) => expect(getCurrentApp(undefined, path)).toBe(app));

test('a given list of apps replaces the default one, and its last match is used', () => {
  const apps = [
    { name: 'Wheel', loginUrl: '/spinner' },
    { name: 'Wheels', loginUrl: '/spinner/all' },
  ];
  // The first path starts with both addresses, so the later entry is taken. The Timer is in the
  // built-in table but not in this list, which shows that the two aren't merged.
  expect(['/spinner/all/1', '/timer'].map((path) => getCurrentApp(apps, path))).toEqual(['Wheels', 'common']);
});

test('only some apps require a sign-in', () => {
  // Polling and "common" have no row in the table and are treated like a missing id.
  expect(['Panel Management', 'Timer', 'Polling', 'common', undefined].map(requiresAuth)).toEqual([
    true,
    false,
    false,
    false,
    false,
  ]);
});

/**
 * The name serves as the id too, and by default gives the prn: "Alpha" becomes "prn:Alpha". The
 * remaining fields come from noOrganisation.
 */
const member = (name: string, prn = `prn:${name}`, permissions = ['portal:Login'], orgType = 'School') =>
  ({ org: { ...noOrganisation.org, id: name, name, prn, orgType }, permissions }) satisfies OrgPermission;
const everybody = member('Public', PUBLIC_ORG_PRN);

// The second and third cases differ just in the permission, so they show that the staff permission
// alone makes the difference.
test.each<[string, OrgPermission[], boolean]>([
  ['a member of no organisation is a visitor', [], true],
  ['a member of the public organisation is a visitor', [everybody], true],
  [
    'a member of the public organisation with a staff permission is not a visitor',
    [member('Public', PUBLIC_ORG_PRN, ['rbac:RevokeUserRoles'])],
    false,
  ],
  ['a member of a school is not a visitor', [member('Alpha')], false],
  ['a member of the public organisation and a school is not a visitor', [everybody, member('Alpha')], false],
])('%s', (_, orgs, isVisitor) => expect(isPublicOnlyUser(orgs)).toBe(isVisitor));

// Each row has a title, the chosen prn, the memberships and the expected name. With the unknown
// "prn:Gone", Beta wins although Alpha sorts before it, because this fallback keeps the order of
// the list. In the last row the filter leaves no candidate, so the result is undefined.
test.each<[string, string, OrgPermission[], string | undefined]>([
  ['the first by name, if none was chosen', '', [everybody, member('Beta'), member('Alpha')], 'Alpha'],
  ['the public one for a visitor', '', [everybody], 'Public'],
  ['the chosen one', 'prn:Beta', [member('Alpha'), member('Beta')], 'Beta'],
  ['the first in the list, if the chosen one is unknown', 'prn:Gone', [member('Beta'), member('Alpha')], 'Beta'],
  ['never a child organisation', '', [member('Alpha', 'prn:Alpha', ['x'], 'Child')], undefined],
])('the default organisation is %s', (_, prn, orgs, name) => expect(pickDefaultOrg(prn, orgs)?.org.name).toBe(name));

test('the organisation switcher shows the default or current organisation first, then the others by name', () => {
  const orgs = [member('Zeta'), everybody, member('Alpha')];
  // The masquerade flag is passed explicitly in each call below, so the default, which looks for a
  // cookie, isn't used.
  const names = (...rest: [OrgPermission?, boolean?, string?]) =>
    getOrgOptions(orgs, ...rest).map(({ org }) => org.name);
  expect(names(undefined, false, 'prn:Zeta')).toEqual(['Zeta', 'Alpha', 'Public']);
  // An unknown default moves nothing to the front, and the order by name remains.
  expect(names(undefined, false, 'prn:Gone')).toEqual(['Alpha', 'Public', 'Zeta']);
  // In a masquerade session the current organisation leads. This one has no prn, so the public
  // organisation takes its place.
  expect(names(noOrganisation, true)).toEqual(['Public', 'Alpha', 'Zeta']);
});
