export { type AppSettings, type DatedList, dateOfChange } from './app-settings.ts';
export * from './engagement-record.ts';
export * from './limits.ts';
export { changedList, type ListSettings, mergedList } from './merge-list.ts';
export { withShownFace } from './merge-timer.ts';
export * from './micro-apps.ts';
export * from './plan-sync.ts';
