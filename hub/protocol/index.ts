export * from './crypto-adapter.ts';
export * from './envelope.ts';
export * from './invoke.ts';
