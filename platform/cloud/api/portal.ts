/*
 * Tells the maker's web pages which organisations a user belongs to, what she may do there and
 * which apps the portal offers. The handlers check the key and, apart from the app list for
 * visitors, the account. Permissions, roles and details all derive from `membershipsOf`, which
 * works them out from the records on each call, so no answer here relies on a stored membership.
 */
import { refuseEndedMasquerade } from '../identity/masquerade.ts';
import { requireAccount, requireKey } from '../identity/visitor.ts';
import type { User } from '../records.ts';
import { json, refuse } from '../server/answers.ts';
import type { Call } from '../server/call.ts';
import type { Handler, Services } from '../services.ts';
import { answerGraphql, type Schema } from './graphql.ts';
import { adminTools, type Membership, membershipsOf } from './organizations.ts';
import { portalApps } from './portal-apps.ts';

/** Returns the signed-in user's permissions in each of her organisations, for the maker's web pages. */
export const permissions: Handler = async (call, services) => {
  const user = await requirePageAccount(call, services);
  return json(membershipsOf(user, services).map((one) => ({ org: describe(one), permissions: one.permissions })));
};

/**
 * An `authorization` header decides which check applies: with one, the account has to pass, and
 * there is no falling back to the visitor's check. Without one, the key must be that of `web`.
 */
export const apps: Handler = async (call, services) => {
  // Visitors who aren't signed in get the same list.
  if (call.headers.authorization) await requirePageAccount(call, services);
  else requireKey(call, services, 'web');
  return json(portalApps(call.stage, services));
};

export const roles: Handler = async (call, services) => {
  const user = await requirePageAccount(call, services);
  refuseEndedMasquerade(call, services);
  const id = call.url.pathname.split('/').at(-1);
  const found = membershipsOf(user, services).find(({ organization }) => organization.id === id);
  // An organisation that doesn't exist and one that the user doesn't belong to get the same
  // answer.
  if (!found) return refuse(404, 'quilvane.identity.not.found', 'No such organisation');
  // The id is derived from the name: "Device Manager" becomes `device-manager`.
  return json(found.roles.map((name) => ({ id: name.toLowerCase().replaceAll(' ', '-'), name })));
};

export const portalGraphql: Handler = async (call, services) => {
  const user = await requirePageAccount(call, services);
  return answerGraphql(call, portal, { user, services });
};

const portal: Schema<{ user: User; services: Services }> = {
  query: {
    getOrgDetails: ({ id }, { user, services }) => {
      const found = membershipsOf(user, services).find(({ organization }) => organization.id === id);
      // Null covers both cases: the user isn't a member, or she lacks the permission.
      if (!found?.permissions.includes(adminTools)) return null;
      const { domain, ...organization } = found.organization;
      const { users } = services.file.records;
      // Memberships aren't stored, so they are worked out for all users to count the members. With
      // three users, `public` has 3, since the first teacher belongs to it too, and
      // `lakeside-academy` has 1.
      const members = users.filter((one) =>
        membershipsOf(one, services).some(({ organization }) => organization.id === id),
      );
      return { ...organization, userCount: members.length, domains: domain ? [{ name: domain }] : [] };
    },
    countriesList: () => [
      { countryCode: 'DE', name: 'Germany' },
      { countryCode: 'US', name: 'United States' },
    ],
  },
};

/**
 * Flattens a membership into the shape that the pages receive. Details that the records don't hold
 * go out as empty strings, and a country other than DE gets the New York time zone.
 */
function describe({ organization, prn, orgType }: Membership) {
  const { id, name, city, region, postalCode, country, domain } = organization;
  return {
    id,
    prn,
    name,
    orgType,
    country,
    address: '',
    address2: '',
    city,
    region,
    postalCode,
    timezone: country === 'DE' ? 'Europe/Berlin' : 'America/New_York',
    emailDomains: domain,
    description: '',
    archived: '',
    createdOn: '',
    createdBy: '',
    lastModifiedOn: '',
    lastModifiedBy: '',
    label: name,
  };
}

/**
 * The key is checked first, so the account is looked up just for callers whose key has passed.
 */
async function requirePageAccount(call: Call, services: Services): Promise<User> {
  requireKey(call, services, 'app', 'web', 'timer', 'spinner');
  return requireAccount(call, services);
}
