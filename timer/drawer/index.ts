export * from './close-drawer.ts';
export * from './settings-drawer.tsx';
