export * from './spinner-store.ts';
