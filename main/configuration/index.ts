export * from './client-config.ts';
export * from './config-storage.ts';
export * from './environments.ts';
export * from './settings.ts';
