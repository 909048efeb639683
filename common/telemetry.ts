/** A usage event, or a change of what goes with every event. It crosses processes, so it holds plain data only. */
export type TelemetryCall =
  | { $method: 'track'; eventName: string; params?: TelemetryParams }
  | { $method: 'addSuperProperty'; property: string; value: unknown; overwrite: boolean }
  | { $method: 'removeSuperProperty'; property: string }
  | { $method: 'setClientId'; clientId: string }
  | { $method: 'setUserId'; userId?: string }
  | { $method: 'setOSType'; osType: string };

export type TelemetryParams = Readonly<Record<string, unknown>>;

/** Makes the records of one process and hands each to `sendIpcEvent`. Nobody hears how that ends. */
export class TelemetryGenerator {
  readonly sendIpcEvent: (call: TelemetryCall) => void;

  constructor(sendIpcEvent: (call: TelemetryCall) => void) {
    this.sendIpcEvent = sendIpcEvent;
  }

  /** Takes the event's display name, such as "Sign in Launched". */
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

  /** Without an id nobody is signed in. */
  setUserId(userId?: string): void {
    this.sendIpcEvent({ $method: 'setUserId', userId });
  }

  setOSType(osType: string): void {
    this.sendIpcEvent({ $method: 'setOSType', osType });
  }
}
