export * from './neighbours.ts';
export * from './window-events.ts';
export * from './window-manager.ts';
