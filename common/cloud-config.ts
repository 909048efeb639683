import type { ValueOf } from './values.ts';

export const Environment = { DEV: 'dev', QA: 'qa', STAGING: 'staging', PROD: 'prod' } as const;
export type Environment = ValueOf<typeof Environment>;

/** The application's custom URL scheme. */
export const URL_SCHEME = 'vad.oririrazerezi.tessaro';

/** The addresses, client ids and keys of one region of the maker's cloud. */
export interface CloudConfig {
  NAME: string;
  STAGE: string;
  REGION: string;
  API_URL: string;
  OIDC_URL: string;
  ONE_URL: string;
  ISS_URLS: readonly string[];
  MIXPANEL_TOKEN: string;
  CLIENT_ID: string;
  API_KEY: string;
  REDIRECT_URI: string;
  LOGOUT_URI: string;
  CANCEL_LOGOUT_URI: string;
  WEB_CLIENT_ID: string;
  WEB_API_KEY: string;
  WEB_REDIRECT_URL: string;
  ZT_CLIENT_ID: string;
  ZT_DRIVE_REDIRECT_URL: string;
  ZT_SINGLE_PLAYER_URL: string;
  LINK_PROTOCOL: string;
  TIMER_API_KEY: string;
  SPINNER_API_KEY: string;
  QVN_DOWNLOAD_PAGE_URL: string;
  CV_MAC_APP_STORE: string;
  CV_MICROSOFT_APP_STORE: string;
  QTS_GOOGLE_PLAY_STORE?: string;
  QTS_CHROME_WEB_STORE?: string;
  QTS_EXTENSION_SUPPORT_ARTICLE?: string;
  QTS_GOOGLE_ADMIN_SUPPORT_ARTICLE?: string;
  ZT_OAUTH_REDIRECT_URL?: string;
  ENGAGEMENT_URL?: string;
}

/** The settings file of a deployment: everything that must not be in the source code. */
export interface DeploymentSettings {
  /** The host of each environment's client configuration, including the scheme. */
  clientConfigHosts?: Partial<Record<Environment, string>>;
  /** Addresses, client ids and keys by stage, for example "ohdev". */
  stages?: Readonly<Record<string, Partial<CloudConfig>>>;
  /** The address where the updater looks for new versions. */
  updateUrl?: string;
  /** The host that collects usage events, including the scheme. */
  analyticsUrl?: string;
  /** A large public site whose favicon is loaded to measure whether the network is slow. */
  probeSite?: string;
  /** Prefix for the folder that the maker's sandboxed apps share on macOS. */
  appleTeamPrefix?: string;
}
