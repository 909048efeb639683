// @vitest-environment jsdom
import { expect, test } from 'vitest';
import { noOrganisation, type OrgPermission, PUBLIC_ORG_PRN } from './org-permission.ts';
import { getOrgOptions, isPublicOnlyUser, pickDefaultOrg } from './organisations.ts';
import { getCurrentApp, requiresAuth } from './portal-apps.ts';

test.each([
  ['/', 'common'],
  ['/spinner', 'Spinner'],
  ['/spinner/deeper', 'Spinner'],
  ['/timer', 'Timer'],
  ['/resource-library/x', 'Org Support'],
  ['/account/profile', 'common'],
  ['/anything', 'common'],
])('the path %s belongs to %s', (path, app) => expect(getCurrentApp(undefined, path)).toBe(app));

test('with a list of apps only that list counts, and its last match', () => {
  const apps = [
    { name: 'Wheel', loginUrl: '/spinner' },
    { name: 'Wheels', loginUrl: '/spinner/all' },
  ];
  expect(['/spinner/all/1', '/timer'].map((path) => getCurrentApp(apps, path))).toEqual(['Wheels', 'common']);
});

test('only some apps need a teacher', () => {
  expect(['Panel Management', 'Timer', 'Polling', 'common', undefined].map(requiresAuth)).toEqual([
    true,
    false,
    false,
    false,
    false,
  ]);
});

const member = (name: string, prn = `prn:${name}`, permissions = ['portal:Login'], orgType = 'School') =>
  ({ org: { ...noOrganisation.org, id: name, name, prn, orgType }, permissions }) satisfies OrgPermission;
const everybody = member('Public', PUBLIC_ORG_PRN);

test.each<[string, OrgPermission[], boolean]>([
  ['nobody’s', [], true],
  ['the public one', [everybody], true],
  ['the public one with a right of its own', [member('Public', PUBLIC_ORG_PRN, ['rbac:RevokeUserRoles'])], false],
  ['a school', [member('Alpha')], false],
  ['both', [everybody, member('Alpha')], false],
])('a member of %s is a visitor or not', (_, orgs, isVisitor) => expect(isPublicOnlyUser(orgs)).toBe(isVisitor));

test.each<[string, string, OrgPermission[], string | undefined]>([
  ['without a choice the first by name', '', [everybody, member('Beta'), member('Alpha')], 'Alpha'],
  ['a visitor is in the public one', '', [everybody], 'Public'],
  ['the chosen one', 'prn:Beta', [member('Alpha'), member('Beta')], 'Beta'],
  ['an unknown choice leads to the first', 'prn:Gone', [member('Beta'), member('Alpha')], 'Beta'],
  ['never a child', '', [member('Alpha', 'prn:Alpha', ['x'], 'Child')], undefined],
])('the first organisation: %s', (_, prn, orgs, name) => expect(pickDefaultOrg(prn, orgs)?.org.name).toBe(name));

test('the switcher begins with the organisation that matters most', () => {
  const orgs = [member('Zeta'), everybody, member('Alpha')];
  const names = (...rest: [OrgPermission?, boolean?, string?]) =>
    getOrgOptions(orgs, ...rest).map(({ org }) => org.name);
  expect(names(undefined, false, 'prn:Zeta')).toEqual(['Zeta', 'Alpha', 'Public']);
  expect(names(undefined, false, 'prn:Gone')).toEqual(['Alpha', 'Public', 'Zeta']);
  expect(names(noOrganisation, true)).toEqual(['Public', 'Alpha', 'Zeta']);
});
