export * from './effect-select.tsx';
export * from './setting-switch.tsx';
export * from './settings-tabs.tsx';
export * from './theme-swatches.tsx';
