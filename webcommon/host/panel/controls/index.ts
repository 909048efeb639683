export * from './arrow-keys.ts';
export * from './panel-bar.tsx';
