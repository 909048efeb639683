export * from './display-targeting.ts';
export * from './follow-displays.ts';
export * from './window-positioner.ts';
