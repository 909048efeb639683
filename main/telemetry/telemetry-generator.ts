import { TELEMETRY_CHANNEL } from '#bridge';
import { TelemetryGenerator } from '#common';
import type { TelemetryHub } from './telemetry-hub.ts';

let hub: TelemetryHub | undefined;

/** Gives the main process's own records their way. It stays for good: without a listener they vanish there. */
export function initTelemetryGenerator(telemetryHub: TelemetryHub): void {
  hub = telemetryHub;
}

/** Makes the main process's own records. Each is dealt with before the call returns. */
export const telemetryGenerator = new TelemetryGenerator((call) => {
  if (hub) hub.emit(TELEMETRY_CHANNEL, {}, call);
  else console.error(`TelemetryGenerator: telemetry is not set up, so "${call.$method}" is lost`);
});
