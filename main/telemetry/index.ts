export * from './telemetry-executor.ts';
export * from './telemetry-generator.ts';
export * from './telemetry-google-analytics.ts';
export * from './telemetry-hub.ts';
export * from './telemetry-manager.ts';
