export type * from './account.ts';
export * from './suite-window.ts';
export * from './window-events.ts';
export * from './window-manager.ts';
