import { type CloudConfig, Environment, URL_SCHEME } from '#common';
import type { ClientConfig } from './client-config.ts';
import { deploymentSettings } from './settings.ts';

declare const DEFAULT_ENVIRONMENT_OF_BUILD: Environment;

/** The environment of this build: "prod" for a release. */
export const DEFAULT_ENVIRONMENT: Environment = DEFAULT_ENVIRONMENT_OF_BUILD;

/** The regions of each environment; the first one is the default. Addresses and keys come from the settings file. */
export const BUILT_IN_CONFIGS: Readonly<Record<Environment, ClientConfig>> = {
  [Environment.DEV]: configOf({ STAGE: 'ohdev', REGION: 'us-east-2' }, { STAGE: 'frdev', REGION: 'eu-central-1' }),
  [Environment.QA]: configOf({ STAGE: 'ohqa', REGION: 'us-east-2' }, { STAGE: 'frqa', REGION: 'eu-central-1' }),
  [Environment.STAGING]: configOf({ STAGE: 'ohstaging', REGION: 'us-east-2' }),
  [Environment.PROD]: configOf({ STAGE: 'orprod', REGION: 'us-west-2' }),
};

/** The address of each environment's client configuration. */
export const CLIENT_CONFIG_URLS: Readonly<Record<Environment, string | undefined>> = {
  get [Environment.DEV]() {
    return clientConfigUrl(Environment.DEV);
  },
  get [Environment.QA]() {
    return clientConfigUrl(Environment.QA);
  },
  get [Environment.STAGING]() {
    return clientConfigUrl(Environment.STAGING);
  },
  get [Environment.PROD]() {
    return clientConfigUrl(Environment.PROD);
  },
};

/** Looks up an environment in one of these tables. A stored name may be unknown. */
export function ofEnvironment<Line>(table: Readonly<Record<Environment, Line>>, environment: string): Line | undefined {
  return Object.hasOwn(table, environment) ? table[environment as Environment] : undefined;
}

/** Reads the settings lazily, because they are loaded after this module. */
function configOf(...regions: readonly Pick<CloudConfig, 'STAGE' | 'REGION'>[]): ClientConfig {
  // The same in every region.
  const everywhere = {
    NAME: 'tessaro',
    REDIRECT_URI: `${URL_SCHEME}://token`,
    LOGOUT_URI: `${URL_SCHEME}://logout`,
    CANCEL_LOGOUT_URI: `${URL_SCHEME}://cancel_logout`,
    LINK_PROTOCOL: URL_SCHEME,
  };
  return {
    get config() {
      const { stages = {} } = deploymentSettings();
      return regions.map((region) => ({ ...everywhere, ...stages[region.STAGE], ...region }) as CloudConfig);
    },
  };
}

function clientConfigUrl(environment: Environment): string | undefined {
  const host = deploymentSettings().clientConfigHosts?.[environment];
  return host && `${host.replace(/\/$/, '')}/tessaro/config.json`;
}
