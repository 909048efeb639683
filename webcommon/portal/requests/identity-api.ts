import type { AppSwitcherApp } from '../apps/app-switcher-app.ts';
import type { OrgPermission } from '../apps/org-permission.ts';
import { getConfigValue } from '../page/addresses.ts';
import type { UserProfile } from '../session/user-profile.ts';
import { askPortal, type PortalRequestDescription, portalRequest } from './portal-request.ts';

export interface OrgDetails {
  id: string;
  name: string;
  city: string;
  region: string;
  postalCode: string;
  country: string;
  userCount: number;
  domains: readonly { name: string }[];
}

interface OrgDetailsAnswer {
  data?: {
    getOrgDetails?: OrgDetails | null;
    countriesList?: readonly { countryCode: string; name: string }[] | null;
  } | null;
}

/** Requests to the identity service and the portal. They resolve to undefined if an error was already handled. */
export const identityApi = callsThrough(portalRequest);

/** The same requests for the start of a session, which needs to know the errors. */
export const sessionApi = callsThrough(askPortal);

function callsThrough(request: (description: PortalRequestDescription) => Promise<unknown>) {
  const api = (path: string) => `${getConfigValue('QUILVANE_API_DOMAIN')}${path}`;
  return {
    getUserRoles: (orgId: string) =>
      request({ url: api(`/identity/user/roles/organization/${encodeURIComponent(orgId)}`) }),
    endMasqueradeSession: () =>
      request({ url: `${getConfigValue('QUILVANE_OIDC_DOMAIN')}/oidc/masquerade`, method: 'delete' }),
    async getUserProfile(): Promise<UserProfile | undefined> {
      const answer = await request({ url: api('/profile/graphql'), method: 'post', data: { query: profileQuery } });
      const profile = (answer as { data?: { getUserProfile?: object | null } } | undefined)?.data?.getUserProfile;
      return profile ? (withoutNulls(profile) as UserProfile) : undefined;
    },
    getUserPermissions: () =>
      request({ url: api('/identity/user/permissions') }) as Promise<OrgPermission[] | undefined>,
    getUserApps: (orgId?: string) =>
      request({
        url: api('/identity/user/apps'),
        params: orgId ? { currentOrg: orgId } : undefined,
      }) as Promise<AppSwitcherApp[] | undefined>,
    getOrgDetails: (variables: { id: string }) =>
      request({
        url: api('/portal/graphql'),
        method: 'post',
        data: { query: orgDetailsQuery, variables },
      }) as Promise<OrgDetailsAnswer | undefined>,
  };
}

/** GraphQL sends null for a missing value, but default values in the code stand in only for undefined. */
function withoutNulls(fields: object): object {
  return Object.fromEntries(Object.entries(fields).filter(([, value]) => value !== null));
}

const profileQuery = `query getUserProfile {
  getUserProfile {
    id email displayName firstName lastName publicName favoriteColor marketingOptIn defaultOrgPrn EULA countryCode
    languageCode json jobTitle
    panelPreference { wallpaperUrl json favoriteApps palmRejection brightness volume }
    avatar { preSignedUrl preSignedUrlTtl }
    flaggedForDeletion shouldPromptForCloudDriveSetup accountType
  }
}`;

const orgDetailsQuery = `query getOrgDetails($id: String!) {
  getOrgDetails(id: $id) { id name city region postalCode country userCount domains { name } }
  countriesList { countryCode name }
}`;
