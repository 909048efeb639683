export { appActions, useAppStore } from './app-actions.ts';
