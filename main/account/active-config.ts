import type { CloudConfig } from '#common';
import { configStorage } from '../configuration/index.ts';

/** The cloud region in which the teacher's account lives. Without one no request for her can be made. */
export function requireActiveConfig(): CloudConfig {
  const config = configStorage.getActiveConfig();
  if (!config) throw new Error('No cloud configuration is active');
  return config;
}
