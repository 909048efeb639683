import { pause } from '#common';
import type { HostKind } from '../host/host.ts';
import { CloudFailure, isWorthRetrying } from './cloud-failure.ts';

/** The headers of a page that brings the session itself. It throws without one. */
export type SessionHeaders = () => Readonly<Record<string, string>>;

/** What every write says about its writer. */
export interface Writer {
  readonly kind: HostKind;
  readonly version: string;
}

const TIMEOUT = 8000;

/** The teacher's settings of one app in the cloud, which follow her from computer to computer. */
export class IdentityWebAPI {
  readonly #applicationId: string;
  readonly #writer: Writer;
  readonly #session: SessionHeaders;

  /** Most hosts add the session to every request for their API. */
  constructor(applicationId: string, writer: Writer, session: SessionHeaders = () => ({})) {
    this.#applicationId = applicationId;
    this.#writer = writer;
    this.#session = session;
  }

  /** Nothing only when the cloud has answered that nothing is stored. Any failure is thrown. */
  async getPanelAppPreference(): Promise<unknown> {
    const ask = () =>
      this.#ask(
        'getPanelAppPreference',
        `query getPanelAppPreference { getPanelAppPreference(request: { appId: "${this.#applicationId}" }) { json } }`,
      );
    return ask().catch(async (error) => {
      if (!(error instanceof CloudFailure && isWorthRetrying(error))) throw error;
      console.log(`${error.message}; asking once more`);
      await pause(error.retryAfter);
      return ask();
    });
  }

  /** The settings of a teacher who has none. */
  createPanelAppPreference(record: object): Promise<unknown> {
    const now = Date.now();
    return this.#write({ ...record, _updatedTime: now, _createdTime: now });
  }

  /** The record says when the teacher changed it. A repair stays as old, else it would win over what she did since. */
  updatePanelAppPreference(record: { _updatedTime?: number }): Promise<unknown> {
    return this.#write({ ...record, _updatedTime: record._updatedTime ?? Date.now() });
  }

  async #write(record: object): Promise<unknown> {
    const { kind, version } = this.#writer;
    return this.#ask(
      'updatePanelAppPreference',
      `mutation updatePanelAppPreference($applicationID: String!, $jsonData: JSON) {
        updatePanelAppPreference(request: { appId: $applicationID, json: $jsonData }) { json }
      }`,
      { applicationID: this.#applicationId, jsonData: { ...record, _platform: kind, _version: version } },
    );
  }

  async #ask(operationName: string, query: string, variables: object = {}): Promise<unknown> {
    const { QUILVANE_API_DOMAIN, QUILVANE_API_KEY = '' } = globalThis.CONFIG ?? {};
    const address = new URL(`${QUILVANE_API_DOMAIN}/profile/graphql`);
    const response = await fetch(address, {
      method: 'POST',
      credentials: 'include',
      // "context-type" is no slip: the service knows this name.
      headers: {
        'content-type': 'application/json',
        'context-type': 'application/json',
        'x-api-key': QUILVANE_API_KEY,
        ...this.#session(),
      },
      body: JSON.stringify({ operationName, variables, query }),
      signal: AbortSignal.timeout(TIMEOUT),
    }).catch(noAnswer);
    if (!response.ok) throw new CloudFailure(response.status, { retryAfter: waitAskedBy(response) });
    const { data, errors } = (await response.json().catch(noAnswer)) as GraphQLAnswer;
    if (errors?.length || !data) throw new CloudFailure('errors');
    return decoded(data[operationName]?.json);
  }
}

interface GraphQLAnswer {
  data?: Record<string, { json?: unknown } | null> | null;
  errors?: readonly unknown[];
}

function noAnswer(cause: Error): never {
  if (cause.name === 'TimeoutError') throw new CloudFailure('timeout', { cause });
  if (cause instanceof SyntaxError) throw new CloudFailure('errors', { cause });
  throw new CloudFailure('offline', { cause });
}

function waitAskedBy(response: Response): number {
  const seconds = Number(response.headers.get('retry-after'));
  return Number.isFinite(seconds) ? seconds * 1000 : 0;
}

/** The service hands a stored record out as it is or as JSON text. */
function decoded(json: unknown): unknown {
  if (typeof json !== 'string' || json === '') return json || undefined;
  try {
    return JSON.parse(json);
  } catch {
    return json;
  }
}
