import { TELEMETRY_CHANNEL } from '#bridge';
import type { TelemetryCall, TelemetryParams } from '#common';
import type { TelemetryHub } from './telemetry-hub.ts';

/** Executes the telemetry calls of all processes. Subclasses decide how events are sent. */
export abstract class TelemetryExecutor {
  #blacklistedEvents: ReadonlySet<string> = new Set();

  abstract track(eventName: string, params?: TelemetryParams): void;
  abstract addSuperProperty(property: string, value: unknown, overwrite: boolean): void;
  abstract removeSuperProperty(property: string): void;
  abstract setClientId(clientId: string): void;
  abstract setUserId(userId?: string): void;
  abstract setOSType(osType: string): void;

  setBlacklistedEvents(names: readonly string[] = []): void {
    this.#blacklistedEvents = new Set(names);
  }

  /** `name`: the name under which the event would be sent. */
  isEventBlacklisted(name: string): boolean {
    return this.#blacklistedEvents.has(name);
  }

  registerIpcEventListener(hub: TelemetryHub): void {
    hub.on(TELEMETRY_CHANNEL, this.onIpcEventReceived);
  }

  unregisterIpcEventListener(hub: TelemetryHub): void {
    hub.off(TELEMETRY_CHANNEL, this.onIpcEventReceived);
  }

  readonly onIpcEventReceived = (_sender: unknown, call: TelemetryCall): void => {
    switch (call.$method) {
      case 'track':
        this.track(call.eventName, call.params);
        break;
      case 'addSuperProperty':
        this.addSuperProperty(call.property, call.value, call.overwrite);
        break;
      case 'removeSuperProperty':
        this.removeSuperProperty(call.property);
        break;
      case 'setClientId':
        this.setClientId(call.clientId);
        break;
      case 'setUserId':
        this.setUserId(call.userId);
        break;
      case 'setOSType':
        this.setOSType(call.osType);
        break;
      default:
        // The call may come from a page, which can send anything.
        console.error(`TelemetryExecutor: Unknown method ${(call as { $method?: unknown }).$method}`);
    }
  };
}
