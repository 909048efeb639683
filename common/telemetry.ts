/**
 * A usage event, or a change of the properties that are sent with every event. It is passed between processes, so it
 * contains only plain data.
 */
export type TelemetryCall =
  | { $method: 'track'; eventName: string; params?: TelemetryParams }
  | { $method: 'addSuperProperty'; property: string; value: unknown; overwrite: boolean }
  | { $method: 'removeSuperProperty'; property: string }
  | { $method: 'setClientId'; clientId: string }
  | { $method: 'setUserId'; userId?: string }
  | { $method: 'setOSType'; osType: string };

export type TelemetryParams = Readonly<Record<string, unknown>>;

/** Creates the telemetry calls of one process and passes each to `sendIpcEvent`. Errors aren't reported back. */
export class TelemetryGenerator {
  readonly sendIpcEvent: (call: TelemetryCall) => void;

  constructor(sendIpcEvent: (call: TelemetryCall) => void) {
    this.sendIpcEvent = sendIpcEvent;
  }

  /** `eventName`: the display name, such as "Sign in Launched". */
  track(eventName: string, params?: TelemetryParams): void {
    this.sendIpcEvent({ $method: 'track', eventName, params });
  }

  addSuperProperty(property: string, value: unknown, overwrite = true): void {
    this.sendIpcEvent({ $method: 'addSuperProperty', property, value, overwrite });
  }

  removeSuperProperty(property: string): void {
    this.sendIpcEvent({ $method: 'removeSuperProperty', property });
  }

  setClientId(clientId: string): void {
    this.sendIpcEvent({ $method: 'setClientId', clientId });
  }

  /** Without an id, no teacher is signed in. */
  setUserId(userId?: string): void {
    this.sendIpcEvent({ $method: 'setUserId', userId });
  }

  setOSType(osType: string): void {
    this.sendIpcEvent({ $method: 'setOSType', osType });
  }
}
