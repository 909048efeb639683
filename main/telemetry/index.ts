export * from './telemetry-executor.ts';
export * from './telemetry-generator.ts';
export * from './telemetry-hub.ts';
