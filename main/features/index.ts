export * from './feature-flag-manager.ts';
