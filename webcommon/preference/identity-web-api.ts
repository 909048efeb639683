import { pause } from '#common';
import type { HostKind } from '../host/host.ts';
import { CloudFailure, isWorthRetrying } from './cloud-failure.ts';

/** Headers for pages that send the session themselves. Throws if there is no session. */
export type SessionHeaders = () => Readonly<Record<string, string>>;

/** Information about the writer that is stored with every record. */
export interface Writer {
  readonly kind: HostKind;
  readonly version: string;
}

const TIMEOUT = 8000;

/** A teacher's settings for one app in the cloud, which she gets on all her computers. */
export class IdentityWebAPI {
  readonly #applicationId: string;
  readonly #writer: Writer;
  readonly #session: SessionHeaders;

  /** Most hosts add the session to API requests themselves, so `session` is usually empty. */
  constructor(applicationId: string, writer: Writer, session: SessionHeaders = () => ({})) {
    this.#applicationId = applicationId;
    this.#writer = writer;
    this.#session = session;
  }

  /** Returns undefined only if the cloud has confirmed that nothing is stored. Throws for any failure. */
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

  /** Stores the first settings of a teacher. */
  createPanelAppPreference(record: object): Promise<unknown> {
    const now = Date.now();
    return this.#write({ ...record, _updatedTime: now, _createdTime: now });
  }

  /**
   * Stores changed settings with the time of the teacher's change. A repair keeps that time, so that it doesn't
   * override newer changes.
   */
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
      // "context-type" isn't a typo: the service expects this name.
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

/** The service returns a stored record as an object or as JSON text. */
function decoded(json: unknown): unknown {
  if (typeof json !== 'string' || json === '') return json || undefined;
  try {
    return JSON.parse(json);
  } catch {
    return json;
  }
}
