import { TELEMETRY_CHANNEL } from '#bridge';
import { TelemetryGenerator } from '#common';
import type { TelemetryHub } from './telemetry-hub.ts';

let hub: TelemetryHub | undefined;

/**
 * Connects the main process's own telemetry calls to the hub. Stays connected for good: without a listener there, they
 * are dropped.
 */
export function initTelemetryGenerator(telemetryHub: TelemetryHub): void {
  hub = telemetryHub;
}

/** Records the main process's own telemetry. Each call is handled synchronously. */
export const telemetryGenerator = new TelemetryGenerator((call) => {
  if (hub) hub.emit(TELEMETRY_CHANNEL, {}, call);
  else console.error(`TelemetryGenerator: telemetry is not set up, so "${call.$method}" is lost`);
});
