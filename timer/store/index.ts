export * from './telemetry.ts';
export * from './timer-store.ts';
