export * from './scene-cover.tsx';
export * from './scene-frame.tsx';
export * from './use-is-wide.ts';
export * from './use-next-frame.ts';
export * from './use-scene-splash.ts';
export * from './use-settings-panel.ts';
export * from './use-view-above-sum.ts';
