export { type AppSettings, type DatedList, dateOfChange } from './app-settings.ts';
export * from './engagement-record.ts';
export * from './micro-apps.ts';
