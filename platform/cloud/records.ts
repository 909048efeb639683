import type { JWK } from 'jose';
import type { Grant } from './identity/grants.ts';
import type { Region, Stage } from './service-addresses.ts';
import type { Portrait } from './web/portrait.ts';

export interface User {
  /** The account's profile id. */
  id: string;
  email: string;
  displayName: string;
  firstName: string;
  lastName: string;
  jobTitle: string;
  countryCode: string;
  languageCode: string;
  /** The account's home region, to which a sign-in takes the suite. */
  region: Region;
  portrait: Portrait;
}

/** The ids and keys that the maker would give to the suite's developers. Every cloud creates new ones. */
export interface Credentials {
  clients: { app: string; web: string; whiteboard: string };
  keys: { app: string; web: string; timer: string; spinner: string };
  mixpanelToken: string;
}

/** An app of the maker that is signed in on a computer. */
interface LinkedDevice {
  /** `<device id>:<app name>`. */
  id: string;
  user: string;
  stage: Stage;
  since: string;
  /** The device was signed out, but the app hasn't confirmed it yet. */
  signedOut?: boolean;
}

interface Interest {
  profileId: string;
  app: string;
  createdOn: string;
  lastUpdatedOn: string;
}

export interface Organization {
  id: string;
  name: string;
  city: string;
  region: string;
  postalCode: string;
  country: string;
  domain: string;
}

export interface AnalyticsStream {
  measurementId: string;
  apiSecret: string;
}

/** All data of the cloud, in one file. */
export interface Records {
  version: 1;
  port: number;
  /**
   * Signs the addresses of pictures, protects forms so that only the cloud's own pages can send them, and distinguishes
   * this cloud from other programs that may listen on its port.
   */
  secret: string;
  keys: Record<Stage, JWK>;
  credentials: Record<Stage, Credentials>;
  analytics: { macOS: AnalyticsStream; windows: AnalyticsStream };
  organization: Organization;
  users: User[];
  /** By the account's id and the application's. */
  preferences: Record<string, Record<string, unknown>>;
  interests: Interest[];
  devices: LinkedDevice[];
  /** By the hash of the grant's secret. */
  grants: Record<string, Grant>;
}
