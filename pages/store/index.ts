export { appActions, useAppStore } from './app-actions.ts';
export * from './menu-slice.ts';
export type { VersionState } from './version-slice.ts';
