export * from './ampliro-window.ts';
export { grantPermissions } from './permissions.ts';
export * from './zenthra-manager.ts';
export * from './zenthra-window.ts';
