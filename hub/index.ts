export * from './protocol/index.ts';
export * from './util/index.ts';
