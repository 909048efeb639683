import type { Service, Stage } from '../places.ts';
import type { Call } from './call.ts';

/** A request as the cloud saw it, secrets and all; it stays in memory. */
export interface SeenRequest {
  time: number;
  service: Service;
  stage: Stage;
  method: string;
  path: string;
  query: Readonly<Record<string, string>>;
  headers: Readonly<Record<string, string | undefined>>;
  body: string;
  /** The account's id, as far as the request tells. */
  user?: string;
  /** Absent while there is no answer. */
  status?: number;
}

const kept = 2000;

export class RequestLog {
  readonly #requests: SeenRequest[] = [];

  get requests(): readonly SeenRequest[] {
    return this.#requests;
  }

  note(call: Call, user: string | undefined): SeenRequest {
    const { service, stage, method, url, headers, body } = call;
    const query = Object.fromEntries(url.searchParams);
    const seen = {
      time: Date.now(),
      service,
      stage,
      method,
      path: withoutToken(url.pathname),
      query,
      headers,
      body,
      user,
    };
    this.#requests.push(seen);
    if (this.#requests.length > kept) this.#requests.shift();
    return seen;
  }
}

/** The way back from a masquerade session has the web session's token in its path, which people must not see. */
export function withoutToken(path: string): string {
  return path.replace(/(\/org-support\/masquerade\/)[^/?]+/, '$1…');
}
