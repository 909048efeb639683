import type { CloudConfig } from '#common';
import { configStorage } from '../configuration/index.ts';

/** The cloud region of the teacher's account. Throws if none is active. */
export function requireActiveConfig(): CloudConfig {
  const config = configStorage.getActiveConfig();
  if (!config) throw new Error('No cloud configuration is active');
  return config;
}
