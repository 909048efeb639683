export * from './hub-plugin.ts';
export * from './plugin.ts';
export * from './plugin-error.ts';
export * from './plugin-metadata.ts';
