import { receive, TELEMETRY_CHANNEL } from '#bridge';
import { Emitter, type TelemetryCall } from '#common';

type TelemetryHubEvents = {
  [TELEMETRY_CHANNEL]: [sender: unknown, call: TelemetryCall];
};

/** Receives the telemetry calls of all processes: those of the pages, and the main process's own. */
export class TelemetryHub extends Emitter<TelemetryHubEvents> {
  constructor() {
    super();
    receive(TELEMETRY_CHANNEL, (sender, call) => this.emit(TELEMETRY_CHANNEL, sender, call as TelemetryCall));
  }
}
