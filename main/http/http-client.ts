import { exchange, type HttpRequest, type HttpResponse } from './exchange.ts';
import { HttpError } from './http-error.ts';

const MAX_RETRIES = 1;

/** The identity server's error code for an expired refresh token; its status is 500. */
export const IDENTITY_SERVER_ERROR = 'quilvane.oidc.server_error';

/** Sends requests that need no sign-in. After a failure that may be temporary, it retries once immediately. */
export class HttpClient {
  readonly #timeLimit: number | undefined;

  /** `timeLimit`: timeout of each attempt. */
  constructor({ timeLimit }: { timeLimit?: number } = {}) {
    this.#timeLimit = timeLimit;
  }

  async request<Body>(request: HttpRequest): Promise<HttpResponse<Body>> {
    for (let retries = 0; ; retries += 1) {
      try {
        return await exchange(request, this.#timeLimit);
      } catch (error) {
        console.error('httpClient:', (error as Error).message);
        if (retries === MAX_RETRIES || !mayBeBadLuck(error)) throw error;
        console.warn(`Retry count: ${retries + 1}`);
      }
    }
  }
}

export const httpClient = new HttpClient();

function mayBeBadLuck(error: unknown): boolean {
  if (!(error instanceof HttpError)) return false;
  const { status = 0, errorCode } = error;
  return (status < 400 || status > 499) && !(status === 500 && errorCode === IDENTITY_SERVER_ERROR);
}
