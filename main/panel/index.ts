export * from './hid-reports.ts';
export * from './panel-manager.ts';
