export * from './version-manager.ts';
