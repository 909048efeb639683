import type { JWK } from 'jose';
import type { Grant } from './identity/grants.ts';
import type { Region, Stage } from './places.ts';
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
  /** Where the account lives; a sign-in leads the suite there. */
  region: Region;
  portrait: Portrait;
}

/** What the maker hands to the suite's builders, made anew for every cloud. */
export interface Credentials {
  clients: { app: string; web: string; whiteboard: string };
  keys: { app: string; web: string; timer: string; spinner: string };
  mixpanelToken: string;
}

/** An app of the maker that is signed in on a computer. */
export interface LinkedDevice {
  /** `<device id>:<app name>`. */
  id: string;
  user: string;
  stage: Stage;
  since: string;
  /** Signed out here, which the app hasn't acknowledged yet. */
  signedOut?: boolean;
}

export interface Interest {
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

/** Everything that the cloud keeps, in one file. */
export interface Records {
  version: 1;
  port: number;
  /**
   * Signs the addresses of pictures, stands in every form so that only the cloud's own pages can send one, and tells this
   * cloud from any other program that may listen on its port.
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
  /** By the hash of the secret that stands for each. */
  grants: Record<string, Grant>;
}
