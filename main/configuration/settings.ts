import { readFileSync } from 'node:fs';
import type { DeploymentSettings } from '#common';

let settings: DeploymentSettings = {};

/** What the deployment's settings file says; empty without one. */
export function deploymentSettings(): DeploymentSettings {
  return settings;
}

export function setDeploymentSettings(given: DeploymentSettings): void {
  settings = given;
}

/** Reads the settings file. One that is named but can't be read ends the start, with the reason. */
export function loadDeploymentSettings(path: string): void {
  try {
    settings = JSON.parse(readFileSync(path, 'utf8'));
  } catch (error) {
    throw new Error(`The settings file ${path} can't be read: ${(error as Error).message}`);
  }
}
