export * from './account-record.ts';
export * from './cloud-copy.ts';
export * from './in-turn.ts';
export * from './shared-record.ts';
export * from './tab-number.ts';
