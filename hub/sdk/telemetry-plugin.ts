import { TELEMETRY_PLUGIN_ID, TELEMETRY_TRACK } from '#hub';
import { WidgetPlugin } from './widget-plugin.ts';

/** Passes events to the suite's telemetry. Widgets aren't told if one was lost. */
export class TelemetryPlugin extends WidgetPlugin {
  readonly id = TELEMETRY_PLUGIN_ID;
  readonly name = 'Telemetry';
  readonly version = '1.0.0';

  track(eventName: string, properties?: Readonly<Record<string, unknown>>): void {
    this.messaging?.invokeHub(TELEMETRY_TRACK, { eventName, properties }).catch(() => {});
  }
}
