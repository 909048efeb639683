import type { BridgedWindow } from '#bridge';
import { type TelemetryCall, TelemetryGenerator } from '#common';

/** Sends the page's usage events to the main process. */
export const telemetry = new TelemetryGenerator(sendOverBridge);

function sendOverBridge(call: TelemetryCall): void {
  const bridge = telemetryBridge(window) ?? telemetryBridge(window.parent);
  if (bridge) bridge.qvnTelemetryApiMethod(call);
  else {
    console.error(
      'TelemetryGenerator: neither a main-process emitter nor a page bridge takes telemetry. ' +
        'Set telemetry up in the main process or in the page first.',
    );
  }
}

/**
 * Returns a window's telemetry bridge. A page in a frame uses that of the page around it, unless that has another
 * origin.
 */
function telemetryBridge(holder: Window & BridgedWindow) {
  try {
    const bridge = holder.qvnTelemetryApiKey;
    return bridge?.qvnTelemetryApiMethod && bridge;
  } catch {
    return undefined;
  }
}
