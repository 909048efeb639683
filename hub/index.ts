export * from './messaging/index.ts';
export * from './protocol/index.ts';
export * from './util/index.ts';
