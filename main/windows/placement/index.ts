export * from './display-manager.ts';
export * from './display-targeting.ts';
export * from './topology.ts';
export * from './window-positioner.ts';
