export * from './factory.ts';
export * from './modules.ts';
export * from './secure-storage.ts';
export * from './settings-store.ts';
export * from './write-failures.ts';
