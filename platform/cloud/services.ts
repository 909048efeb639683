import type { CloudFile } from './cloud-file.ts';
import type { Grants } from './identity/grants.ts';
import type { Tokens } from './identity/tokens.ts';
import type { Answer } from './server/answers.ts';
import type { Call } from './server/call.ts';
import type { Failures } from './server/failures.ts';
import type { RequestLog } from './server/request-log.ts';
import type { ServiceAddresses } from './service-addresses.ts';
import type { ObjectStore } from './storage/object-store.ts';

/** How long the cloud's codes, tokens and sessions are valid (seconds). */
export interface Lifetimes {
  code: number;
  idToken: number;
  refreshToken: number;
  deviceCode: number;
  webSession: number;
  signOutToken: number;
  picture: number;
  storageKeys: number;
}

/** What the request handlers work with. */
export interface Services {
  file: CloudFile;
  places: ServiceAddresses;
  grants: Grants;
  tokens: Tokens;
  lifetimes: Lifetimes;
  failures: Failures;
  log: RequestLog;
  objects: ObjectStore;
  /** The files of shared boards, with a bucket for each room. */
  roomObjects: ObjectStore;
  /** The folder with the built pages of the Spinner and the Timer; if undefined, the cloud doesn't serve them. */
  webPages: string | undefined;
}

export type Handler = (call: Call, services: Services) => Answer | Promise<Answer>;
