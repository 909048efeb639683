import type { Organization, User } from '../records.ts';
import type { Services } from '../services.ts';

/** One of a teacher's organisations, with her permissions and roles there. */
export interface Membership {
  organization: Organization;
  prn: string;
  orgType: string;
  permissions: readonly string[];
  roles: readonly string[];
}

/** The permission to see an organisation's details. */
export const adminTools = 'portal:AdminToolsLogin';

const everybodys: Organization = {
  id: 'public',
  name: 'Quilvane Public',
  city: '',
  region: '',
  postalCode: '',
  country: 'US',
  domain: '',
};

const academy: Organization = {
  id: 'lakeside-academy',
  name: 'Lakeside Academy',
  city: 'Hamburg',
  region: 'Hamburg',
  postalCode: '20095',
  country: 'DE',
  domain: 'lakeside.example',
};

/**
 * Returns a teacher's organisations. The first teacher works at two schools and manages their devices. All others only
 * belong to the public organisation.
 */
export function membershipsOf(user: User, { file }: Services): readonly Membership[] {
  const { organization: school, users } = file.records;
  const isAdministrator = user.id === users[0]?.id;
  const permissions = isAdministrator ? ['portal:Login', adminTools] : ['portal:Login'];
  const open = { organization: everybodys, prn: 'prn:Organization::Public', orgType: 'Public', permissions };
  if (!isAdministrator) return [{ ...open, roles: ['Teacher'] }];
  const schools = [
    { organization: school, roles: ['Organization Administrator', 'Teacher'] },
    { organization: academy, roles: ['Device Manager', 'Teacher'] },
  ];
  return [
    ...schools.map((one) => ({
      ...one,
      prn: `prn:Organization::${one.organization.id}`,
      orgType: 'School',
      permissions,
    })),
    { ...open, roles: ['Teacher'] },
  ];
}
