import { exchange, type HttpRequest, type HttpResponse } from './exchange.ts';
import { HttpError } from './http-error.ts';

const MOST_RETRIES = 1;

/** What the identity server answers, with status 500, for a refresh token that has expired. */
export const IDENTITY_SERVER_ERROR = 'quilvane.oidc.server_error';

/** Makes the requests that need no signed-in teacher. What may have been bad luck is tried once more, at once. */
export class HttpClient {
  readonly #timeLimit: number | undefined;

  /** `timeLimit` in milliseconds, for each try. */
  constructor({ timeLimit }: { timeLimit?: number } = {}) {
    this.#timeLimit = timeLimit;
  }

  async request<Body>(request: HttpRequest): Promise<HttpResponse<Body>> {
    for (let retries = 0; ; retries += 1) {
      try {
        return await exchange(request, this.#timeLimit);
      } catch (error) {
        console.error('httpClient:', (error as Error).message);
        if (retries === MOST_RETRIES || !mayBeBadLuck(error)) throw error;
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
