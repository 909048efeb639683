export * from './window-manager.ts';
