export * from './english.ts';
export { findOption, getOptions, type OptionSetting, soundFiles } from './options.ts';
export * from './setting-values.ts';
export * from './themes.ts';
export * from './time-zones.ts';
export * from './timer-instance-type.ts';
export * from './timer-settings.ts';
export * from './validate-data.ts';
