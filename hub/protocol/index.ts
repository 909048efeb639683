export * from './channel-auth.ts';
export * from './channel-encoder.ts';
export * from './channel-token.ts';
export * from './crypto-adapter.ts';
export * from './envelope.ts';
export * from './invoke.ts';
export { prepareSigningKeys } from './signing-keys.ts';
export * from './web-crypto-adapter.ts';
