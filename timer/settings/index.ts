export * from './default-settings.ts';
export * from './english.ts';
export * from './options.ts';
export * from './themes.ts';
export * from './time-zones.ts';
export * from './timer-settings.ts';
export * from './validate-data.ts';
