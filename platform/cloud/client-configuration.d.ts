import { type DeploymentSettings } from '#common';
import type { Handler, Services } from './services.ts';
/** The file that the suite downloads: one entry for each region. */
export declare const clientConfiguration: Handler;
/** The same for the settings file of a suite that is to use this cloud. */
export declare function deploymentSettings(services: Pick<Services, 'file' | 'places'>): DeploymentSettings;
