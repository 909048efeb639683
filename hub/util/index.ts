export * from './addresses.ts';
export * from './docking.ts';
export * from './embeds.ts';
export * from './identifiers.ts';
export * from './numbers.ts';
export { getUrlDomain, isFileProtocol, localDomain, localURL, normalizeOrigin } from './origins.ts';
export * from './widget-addresses.ts';
