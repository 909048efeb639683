export * from './finishing-jobs.ts';
