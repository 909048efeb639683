import { SecureStorageConstant } from '#common';
import { shell } from '#platform/shell';
import type { HttpResponse } from '../http/index.ts';
import { UserProfileStorage } from '../storage/index.ts';
import { postApiRequest, postPublicApiRequest } from './api-requests.ts';
import { isSameSignIn, readSignIn } from './sign-in-record.ts';

export interface UserProfile {
  updatedAt: string;
  version: number;
  userId?: string;
  displayName?: string;
  email?: string;
  /** The teacher's picture. */
  preSignedUrl?: string;
}

export interface InterestRegistration {
  profileId?: string;
  app?: string;
  createdOn?: string;
  lastUpdatedOn?: string;
}

export interface TelemetryConfiguration {
  apiSecret?: string;
  measurementId?: string;
  /** Names the analytics services in use. */
  implementation?: string;
  blacklistedEvents?: readonly string[];
  mixpanelToken?: string;
}

/** Preferences that an app keeps in the teacher's profile, as one JSON record. */
type PreferenceResult = { json?: Readonly<Record<string, unknown>> | null };

/** The app whose preferences are meant by default. */
const ANNOTATE_APP_ID = 'vad.oririrazerezi.annotate';

/** Fetches the teacher's profile and stores it. If that fails, the stored profile stays as it is. */
export async function getUserProfile(): Promise<UserProfile> {
  const signIn = readSignIn();
  console.log('POST profile/graphql');
  const answer = await postApiRequest<Answer<RemoteProfile>>('profile/graphql', {
    operationName: 'getUserProfile',
    variables: {},
    query: 'query getUserProfile { getUserProfile { id email displayName avatar { preSignedUrl } } }',
  });
  console.log(`POST profile/graphql ${answer.status} ${answer.statusText}`);
  const profile = resultOf(answer, 'getUserProfile');
  // Without a name the teacher wouldn't count as signed in.
  if (!profile?.id || !profile.displayName) throw new Error('The answer holds no profile');
  if (!isSameSignIn(signIn)) throw new Error('The teacher has signed out meanwhile');
  const { id, email, displayName, avatar } = profile;
  const record: UserProfile = {
    updatedAt: new Date().toISOString(),
    version: 1,
    userId: id,
    displayName,
    email,
    preSignedUrl: avatar?.preSignedUrl,
  };
  const result = UserProfileStorage.getInstance().updateModel({ ...record });
  if (result !== SecureStorageConstant.SUCCESS) throw new Error(`The profile could not be stored: ${result}`);
  return record;
}

/**
 * Returns the app's stored preferences, or undefined if there are none yet. Throws if they can't be read, so that no
 * caller overwrites them with defaults.
 */
export async function getPanelAppPreference(applicationID = ANNOTATE_APP_ID): Promise<PreferenceResult['json']> {
  const appId = JSON.stringify(applicationID);
  const answer = await postApiRequest<Answer<PreferenceResult>>('profile/graphql', {
    operationName: 'getPanelAppPreference',
    variables: {},
    query: `query getPanelAppPreference { getPanelAppPreference(request: { appId: ${appId} }) { json } }`,
  });
  if (answer.body?.errors || answer.body?.data?.getPanelAppPreference === undefined) {
    throw new Error('The account API could not read the preferences');
  }
  const json: unknown = resultOf(answer, 'getPanelAppPreference')?.json;
  if (!json) return undefined;
  // The service returns a record as an object or as JSON text.
  const record = typeof json === 'string' ? JSON.parse(json) : json;
  if (typeof record !== 'object' || Array.isArray(record)) throw new Error('The preferences are no record');
  return record;
}

/** Stores the preferences with the account. Throws if the cloud doesn't confirm it. */
export async function updatePanelAppPreference(
  jsonData: Readonly<Record<string, unknown>>,
  applicationID = ANNOTATE_APP_ID,
): Promise<PreferenceResult['json']> {
  const answer = await postApiRequest<Answer<PreferenceResult>>('profile/graphql', {
    operationName: 'updatePanelAppPreference',
    variables: { applicationID, jsonData },
    query: `mutation updatePanelAppPreference($applicationID: String!, $jsonData: JSON) {
      updatePanelAppPreference(request: { appId: $applicationID, json: $jsonData }) { json }
    }`,
  });
  return resultOf(answer, 'updatePanelAppPreference')?.json ?? undefined;
}

export async function registerInterest(): Promise<InterestRegistration | undefined> {
  const line = '[QvnAPI] POST tessaro/graphql registerInterest';
  console.log(line);
  const answer = await postApiRequest<Answer<InterestRegistration>>('tessaro/graphql', {
    operationName: 'registerInterest',
    variables: {},
    query: 'mutation registerInterest { registerInterest(app: AMPLIRO) { profileId app createdOn lastUpdatedOn } }',
  });
  console.log(`${line} ${answer.status} ${answer.statusText}`);
  return resultOf(answer, 'registerInterest');
}

/** How to send usage events; undefined if the cloud doesn't say. */
export async function getConfig(): Promise<TelemetryConfiguration | undefined> {
  const line = '[QvnAPI] POST tessaro/public/graphql getConfig';
  try {
    const answer = await postPublicApiRequest<Answer<RemoteConfig>>('tessaro/public/graphql', {
      operationName: 'getConfig',
      variables: {},
      query: `query getConfig { getConfig { telemetry {
        blacklistedEvents implementation mixpanelToken
        macOS { apiSecret measurementId } windows { apiSecret measurementId }
      } } }`,
    });
    console.log(`${line} ${answer.status} ${answer.statusText}`);
    const telemetry = resultOf(answer, 'getConfig')?.telemetry;
    if (!telemetry) {
      console.error(`${line} failed: response is missing the telemetry section`);
      return undefined;
    }
    const { macOS, windows, ...common } = telemetry;
    const blacklisted = common.blacklistedEvents?.length ?? 0;
    console.log(`${line} succeeded`, { implementation: common.implementation, blacklistedEvents: blacklisted });
    const own = shell().platform === 'darwin' ? macOS : windows;
    return { ...common, apiSecret: own?.apiSecret, measurementId: own?.measurementId };
  } catch (error) {
    console.error(`${line} failed`, error);
    throw error;
  }
}

interface RemoteProfile {
  id?: string;
  email?: string;
  displayName?: string;
  avatar?: { preSignedUrl?: string } | null;
}

type Destination = Pick<TelemetryConfiguration, 'apiSecret' | 'measurementId'> | null;

interface RemoteConfig {
  telemetry?:
    | (Omit<TelemetryConfiguration, 'apiSecret' | 'measurementId'> & { macOS?: Destination; windows?: Destination })
    | null;
}

/**
 * A GraphQL response: `data` holds each result under its operation's name. After a failure there is `errors`, and often
 * no data.
 */
interface Answer<Result> {
  data?: Readonly<Record<string, Result | null>> | null;
  errors?: unknown;
}

function resultOf<Result>({ body }: HttpResponse<Answer<Result>>, operation: string): Result | undefined {
  return body?.data?.[operation] ?? undefined;
}
