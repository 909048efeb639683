export * from './core/index.ts';
export * from './messaging/index.ts';
export * from './plugins/index.ts';
export * from './protocol/index.ts';
export * from './stores/index.ts';
export * from './util/index.ts';
