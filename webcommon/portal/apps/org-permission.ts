/** An organisation, as the identity service sends it. */
export interface Organisation {
  readonly id: string;
  readonly prn: string;
  readonly name: string;
  readonly orgType: string;
  readonly country: string;
  readonly address: string;
  readonly address2: string;
  readonly city: string;
  readonly region: string;
  readonly postalCode: string;
  readonly timezone: string;
  readonly emailDomains: string;
  readonly description: string;
  readonly archived: string;
  readonly createdOn: string;
  readonly createdBy: string;
  readonly lastModifiedOn: string;
  readonly lastModifiedBy: string;
  readonly label: string;
}

/** One of the teacher's organisations, with her permissions there. */
export interface OrgPermission {
  readonly org: Organisation;
  readonly permissions: readonly string[];
}

/** The organisation of users who belong to no other. */
export const PUBLIC_ORG_PRN = 'prn:Organization::Public';

/** Used until an organisation is chosen. */
export const noOrganisation: OrgPermission = {
  org: {
    id: '',
    prn: '',
    name: '',
    orgType: '',
    country: '',
    address: '',
    address2: '',
    city: '',
    region: '',
    postalCode: '',
    timezone: '',
    emailDomains: '',
    description: '',
    archived: '',
    createdOn: '',
    createdBy: '',
    lastModifiedOn: '',
    lastModifiedBy: '',
    label: '',
  },
  permissions: [],
};
