export { appActions, useAppStore } from './app-actions.ts';
export * from './menu-slice.ts';
