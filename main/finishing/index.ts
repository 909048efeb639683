export * from './finishing-jobs.ts';
export * from './quit-for-good.ts';
