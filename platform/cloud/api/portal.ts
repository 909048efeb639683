import { requireAccount, requireKey } from '../identity/visitor.ts';
import { json, refuse } from '../server/answers.ts';
import type { Call } from '../server/call.ts';
import type { Handler, Services } from '../services.ts';
import { organizationPrn } from './account.ts';
import { answerGraphql, type Schema } from './graphql.ts';

/** What the maker's web pages ask about the school of the one who is signed in. */
export const permissions: Handler = async (call, services) => {
  await requirePageAccount(call, services);
  const { id, name, city, region, postalCode, country, domain } = services.file.records.organization;
  const org = {
    id,
    prn: organizationPrn(services),
    name,
    orgType: 'School',
    country,
    address: '',
    address2: '',
    city,
    region,
    postalCode,
    timezone: 'America/New_York',
    emailDomains: domain,
    description: '',
    archived: '',
    createdOn: '',
    createdBy: '',
    lastModifiedOn: '',
    lastModifiedBy: '',
    label: name,
  };
  return json([{ org, permissions: ['portal:Login'] }]);
};

export const apps: Handler = async (call, services) => {
  await requirePageAccount(call, services);
  const app = { icon: 'app', iconUrl: '', launchStyle: 'NEW_TAB_ONLY', isPartnerApp: false };
  const one = services.places.regional('one', call.stage);
  return json([{ ...app, name: 'common', i18n: 'PORTAL_APP.HOME', loginUrl: `${one}/` }]);
};

export const roles: Handler = async (call, services) => {
  await requirePageAccount(call, services);
  const id = call.url.pathname.split('/').at(-1);
  if (id !== services.file.records.organization.id) refuse(404, 'quilvane.identity.not.found', 'No such organisation');
  return json([{ id: 'teacher', name: 'Teacher' }]);
};

export const portalGraphql: Handler = async (call, services) => {
  await requirePageAccount(call, services);
  return answerGraphql(call, portal, services);
};

const portal: Schema<Services> = {
  query: {
    getOrgDetails: ({ id }, { file }) => {
      const { domain, ...organization } = file.records.organization;
      if (id !== organization.id) return null;
      return { ...organization, userCount: file.records.users.length, domains: [{ name: domain }] };
    },
    countriesList: () => [
      { countryCode: 'DE', name: 'Germany' },
      { countryCode: 'US', name: 'United States' },
    ],
  },
};

async function requirePageAccount(call: Call, services: Services): Promise<void> {
  requireKey(call, services, 'app', 'web', 'timer', 'spinner');
  await requireAccount(call, services);
}
