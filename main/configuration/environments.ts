import { type CloudConfig, Environment, URL_SCHEME } from '#common';
import { deploymentSettings } from './settings.ts';

declare const DEFAULT_ENVIRONMENT_OF_BUILD: Environment;

/** The environment that this build belongs to: "prod" in the shipped one. */
export const DEFAULT_ENVIRONMENT: Environment = DEFAULT_ENVIRONMENT_OF_BUILD;

/** The regions of each environment, the first one first. */
const regions: Readonly<Record<Environment, readonly { STAGE: string; REGION: string }[]>> = {
  [Environment.DEV]: [
    { STAGE: 'ohdev', REGION: 'us-east-2' },
    { STAGE: 'frdev', REGION: 'eu-central-1' },
  ],
  [Environment.QA]: [
    { STAGE: 'ohqa', REGION: 'us-east-2' },
    { STAGE: 'frqa', REGION: 'eu-central-1' },
  ],
  [Environment.STAGING]: [{ STAGE: 'ohstaging', REGION: 'us-east-2' }],
  [Environment.PROD]: [{ STAGE: 'orprod', REGION: 'us-west-2' }],
};

/** What is the same in every region; the rest comes from the deployment's settings. */
const everywhere = {
  NAME: 'tessaro',
  REDIRECT_URI: `${URL_SCHEME}://token`,
  LOGOUT_URI: `${URL_SCHEME}://logout`,
  CANCEL_LOGOUT_URI: `${URL_SCHEME}://cancel_logout`,
  LINK_PROTOCOL: URL_SCHEME,
};

/** The built-in configuration of an environment; empty for a name that is none. */
export function builtInConfigs(environment: string): readonly CloudConfig[] {
  const { stages = {} } = deploymentSettings();
  return (isEnvironment(environment) ? regions[environment] : []).map(
    (region) => ({ ...everywhere, ...stages[region.STAGE], ...region }) as CloudConfig,
  );
}

/** Where an environment's client configuration is downloaded from. */
export function clientConfigUrl(environment: string): string | undefined {
  const host = isEnvironment(environment) ? deploymentSettings().clientConfigHosts?.[environment] : undefined;
  return host && `${host.replace(/\/$/, '')}/tessaro/config.json`;
}

function isEnvironment(name: string): name is Environment {
  return Object.hasOwn(regions, name);
}
