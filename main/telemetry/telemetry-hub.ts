import { receive, TELEMETRY_CHANNEL } from '#bridge';
import { Emitter, type TelemetryCall } from '#common';

type TelemetryHubEvents = {
  [TELEMETRY_CHANNEL]: [sender: unknown, call: TelemetryCall];
};

/** Where the telemetry records of all processes meet: the pages', and those that the main process makes itself. */
export class TelemetryHub extends Emitter<TelemetryHubEvents> {
  constructor() {
    super();
    receive(TELEMETRY_CHANNEL, (sender, call) => this.emit(TELEMETRY_CHANNEL, sender, call as TelemetryCall));
  }
}
