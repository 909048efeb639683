import { pause } from '#common';
import { exchange, HttpError } from '../http/index.ts';

export interface Ga4Event {
  name: string;
  params: Readonly<Record<string, unknown>>;
}

/** One event with its user's data, in the format of the Measurement Protocol of Google Analytics 4. */
export interface Ga4Payload {
  client_id: string;
  user_id?: string;
  user_properties?: Readonly<Record<string, { value: string }>>;
  events: readonly Ga4Event[];
}

export interface Ga4Config {
  measurementId: string;
  apiSecret: string;
  baseUrl: string;
}

const MAX_RETRIES = 3;
const INITIAL_RETRY_DELAY_MS = 100;

/** Sends events to the collection host. */
export class Ga4Client {
  readonly #config: Ga4Config;

  constructor(config: Ga4Config) {
    this.#config = config;
  }

  /** Sends events of one user: the first payload's user data applies to all. Retries if the host is busy. */
  async sendWithRetry(payloads: readonly Ga4Payload[]): Promise<void> {
    const { measurementId, apiSecret, baseUrl } = this.#config;
    const body = { ...payloads[0], events: payloads.flatMap(({ events }) => events) };
    const query = { measurement_id: measurementId, api_secret: apiSecret };
    for (let retry = 0; ; retry += 1) {
      try {
        await exchange({ method: 'POST', baseUrl, path: '/mp/collect', query, body });
        return;
      } catch (error) {
        if (retry === MAX_RETRIES || !isBusy(error)) throw error;
        await pause(INITIAL_RETRY_DELAY_MS * 2 ** retry);
      }
    }
  }
}

/** Whether the host has refused the events for good, so that a retry is useless. */
export function isRefusal(error: unknown): boolean {
  return error instanceof HttpError && error.status !== undefined && !isBusy(error);
}

function isBusy(error: unknown): boolean {
  const { status = 0 } = error as HttpError;
  return status === 429 || status >= 500;
}
