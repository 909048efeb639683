export * from './effect-choice.ts';
export * from './effect-select.tsx';
export * from './setting.ts';
export * from './setting-switch.tsx';
export * from './settings-tabs.tsx';
export * from './theme-swatches.tsx';
