export * from './account-record.ts';
export * from './cloud-copy.ts';
export * from './coalesce-runs.ts';
export * from './memory-storage.ts';
export * from './shared-record.ts';
export * from './tab-number.ts';
