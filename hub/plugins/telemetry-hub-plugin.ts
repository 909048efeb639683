import { HubPlugin } from './hub-plugin.ts';

export const TELEMETRY_PLUGIN_ID = 'quilvane.telemetry';
export const TELEMETRY_TRACK = 'telemetry.track';

export interface WidgetTelemetryEvent {
  eventName: string;
  properties?: Readonly<Record<string, unknown>>;
  widgetInstanceId: string;
  /** When the hub received the event (milliseconds since 1970). */
  timestamp: number;
}

/** Passes the events of widgets to the suite's telemetry. */
export class TelemetryHubPlugin extends HubPlugin {
  readonly id = TELEMETRY_PLUGIN_ID;
  readonly name = 'Telemetry';
  readonly version = '1.0.0';
  readonly #onTrack: (event: WidgetTelemetryEvent) => unknown;

  constructor({ onTrack }: { onTrack: (event: WidgetTelemetryEvent) => unknown }) {
    super();
    this.#onTrack = onTrack;
  }

  override onRegisterHandlers(): void {
    this.registerHandler(
      TELEMETRY_TRACK,
      async ({ eventName, properties }, { widgetInstanceId, channelId, timestamp }) => {
        await this.#onTrack({ eventName, properties, widgetInstanceId: widgetInstanceId ?? channelId, timestamp });
      },
    );
  }
}
