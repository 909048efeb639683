import { type CloudConfig, type DeploymentSettings, Environment } from '#common';
import { json } from './server/answers.ts';
import { type Stage, stages } from './service-addresses.ts';
import type { Handler, Services } from './services.ts';

/** The configuration file that the suite downloads, with one entry for each region. */
export const clientConfiguration: Handler = (_call, services) =>
  json({ config: stages.map((stage) => entry(stage, services)) });

/** Returns the content of a settings file with which the suite uses this cloud. */
export function deploymentSettings(services: Pick<Services, 'file' | 'places'>): DeploymentSettings {
  const config = services.places.central('config');
  return {
    clientConfigHosts: Object.fromEntries(Object.values(Environment).map((environment) => [environment, config])),
    stages: {
      ...Object.fromEntries(stages.map((stage) => [stage, entry(stage, services)])),
      // Used by the shipped build to start a sign-in before it has a list of regions.
      orprod: entry('ohdev', services),
    },
    updateUrl: `${services.places.central('updates')}/tessaro`,
    analyticsUrl: services.places.central('analytics'),
    probeSite: services.places.central('www'),
  };
}

function entry(stage: Stage, { file, places }: Pick<Services, 'file' | 'places'>): CloudConfig {
  return places.configuration(stage, file.records.credentials[stage]);
}
