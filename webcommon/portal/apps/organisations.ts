import { hasMasqueradeCookie } from '../page/cookies.ts';
import { type OrgPermission, PUBLIC_ORG_PRN } from './org-permission.ts';

/** A member of the public organisation with one of these permissions is more than a visitor there. */
const staffPermissions = ['portal:PanelManagementLogin', 'rbac:RevokeUserRoles'];

export function isPublicOnlyUser(permissions: readonly OrgPermission[]): boolean {
  const [first] = permissions;
  if (!first) return true;
  if (permissions.length > 1 || first.org.prn !== PUBLIC_ORG_PRN) return false;
  return !staffPermissions.some((permission) => first.permissions.includes(permission));
}

export function sortOrgsByName(permissions: readonly OrgPermission[]): OrgPermission[] {
  return permissions.toSorted((one, other) => one.org.name.localeCompare(other.org.name));
}

/** The default organisation of a teacher who hasn't chosen one. */
export function pickDefaultOrg(prn: string, permissions: readonly OrgPermission[]): OrgPermission | undefined {
  const candidates = permissions.filter(({ org }) => org.orgType !== 'Child');
  if (!prn && !isPublicOnlyUser(candidates)) {
    return sortOrgsByName(candidates.filter(({ org }) => org.prn !== PUBLIC_ORG_PRN))[0];
  }
  return candidates.find(({ org }) => org.prn === (prn || PUBLIC_ORG_PRN)) ?? candidates[0];
}

/** The entries of the organisation switcher: the most important one, then the others by name. */
export function getOrgOptions(
  permissions: readonly OrgPermission[],
  currentOrg?: OrgPermission,
  isMasquerade = hasMasqueradeCookie(),
  defaultOrgPrn?: string,
): OrgPermission[] {
  const leadingPrn = isMasquerade ? currentOrg?.org.prn || PUBLIC_ORG_PRN : defaultOrgPrn;
  const sorted = sortOrgsByName(permissions);
  const leading = sorted.find(({ org }) => org.prn === leadingPrn);
  return leading ? [leading, ...sorted.filter(({ org }) => org.prn !== leading.org.prn)] : sorted;
}
