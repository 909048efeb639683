export * from './factory.ts';
export * from './modules.ts';
export * from './secure-storage.ts';
export * from './settings-store.ts';
export { saveUnsavedData } from './unsaved-data.ts';
export * from './write-failures.ts';
