import { randomUUID } from 'node:crypto';
import type { TelemetryParams } from '#common';
import { Ga4BatchHandler } from './ga4-batch-handler.ts';
import { Ga4Client, type Ga4Config, type Ga4Payload } from './ga4-client.ts';
import { isUserPropertyCollected, normalizeEvent } from './ga4-data-normalizer.ts';
import { toEventName, toParamName } from './ga4-names.ts';
import { TelemetryExecutor } from './telemetry-executor.ts';

const SESSION_GAP = 30 * 60 * 1000;
const MAX_ENGAGEMENT_TIME = 60_000;

/** Converts usage events to those of Google Analytics. */
export class TelemetryGoogleAnalytics extends TelemetryExecutor {
  readonly #batchHandler: Pick<Ga4BatchHandler, 'add' | 'stop'>;
  #sessionId = createSessionId(Date.now());
  #lastEventTime = 0;
  #clientId: string = randomUUID();
  #userId: string | undefined;
  /** Replaced with every change, not modified, because waiting events refer to it. */
  #userProperties: Readonly<Record<string, { value: string }>> = {};

  constructor(
    config: Ga4Config,
    batchHandler: Pick<Ga4BatchHandler, 'add' | 'stop'> = new Ga4BatchHandler(new Ga4Client(config)),
  ) {
    super();
    this.#batchHandler = batchHandler;
  }

  /** Sends the waiting events. */
  stop(): Promise<void> {
    return this.#batchHandler.stop();
  }

  track(eventName: string, params: TelemetryParams = {}): void {
    const name = toEventName(eventName);
    if (this.isEventBlacklisted(name)) return;
    const now = Date.now();
    const gap = this.#lastEventTime === 0 ? 0 : now - this.#lastEventTime;
    const isNewSession = gap >= SESSION_GAP;
    if (isNewSession) this.#sessionId = createSessionId(now);
    this.#lastEventTime = now;
    const own = Object.fromEntries(Object.entries(params).map(([param, value]) => [toParamName(param), value]));
    const event = normalizeEvent({
      name,
      params: {
        session_id: this.#sessionId,
        engagement_time_msec: isNewSession ? 1 : Math.min(Math.max(gap, 1), MAX_ENGAGEMENT_TIME),
        ...own,
      },
    });
    this.#batchHandler.add(this.#payload(event));
  }

  addSuperProperty(property: string, value: unknown, overwrite: boolean): void {
    const name = toParamName(property);
    if (!isUserPropertyCollected(name) || (!overwrite && name in this.#userProperties)) return;
    this.#userProperties = { ...this.#userProperties, [name]: { value: String(value) } };
  }

  removeSuperProperty(property: string): void {
    const { [toParamName(property)]: _, ...others } = this.#userProperties;
    this.#userProperties = others;
  }

  setClientId(clientId: string): void {
    this.#clientId = clientId;
  }

  setUserId(userId?: string): void {
    this.#userId = userId;
  }

  /** Google Analytics has no field for the system. */
  setOSType(): void {}

  #payload(event: Ga4Payload['events'][number]): Ga4Payload {
    return {
      client_id: this.#clientId,
      ...(this.#userId !== undefined && { user_id: this.#userId }),
      ...(Object.keys(this.#userProperties).length > 0 && { user_properties: this.#userProperties }),
      events: [event],
    };
  }
}

/** The session's id is its start in seconds. */
function createSessionId(milliseconds: number): number {
  return Math.max(1, Math.floor(milliseconds / 1000));
}
