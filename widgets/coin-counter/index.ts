export * from './coins/coin-set.ts';
export * from './coins/coin-types.ts';
