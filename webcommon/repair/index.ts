export * from './panel-place.ts';
export * from './rules.ts';
