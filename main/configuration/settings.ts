import { readFileSync } from 'node:fs';
import type { DeploymentSettings } from '#common';

let settings: DeploymentSettings = {};

/** The deployment's settings file; empty if there is none. */
export function deploymentSettings(): DeploymentSettings {
  return settings;
}

export function setDeploymentSettings(given: DeploymentSettings): void {
  settings = given;
}

/** Reads the settings file. Throws if it can't be read, which ends the start. */
export function loadDeploymentSettings(path: string): void {
  try {
    settings = JSON.parse(readFileSync(path, 'utf8'));
  } catch (error) {
    throw new Error(`The settings file ${path} can't be read: ${(error as Error).message}`);
  }
}
