export type * from './plugin-bridge.ts';
export * from './spinner-program.ts';
export * from './timer-program.ts';
export * from './window-plugin.ts';
