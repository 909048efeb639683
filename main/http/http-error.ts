/** A failed request. It contains neither request data nor the response, so it may be logged. */
export class HttpError extends Error {
  override readonly name = 'HttpError';
  /** Undefined if there was no response. */
  readonly status: number | undefined;
  /** The cloud's name for the failure, for example "quilvane.auth.invalid.jwt". */
  readonly errorCode: string | undefined;
  /** Why there was no response: the network's error code, such as "ENOTFOUND", or "ECONNABORTED" after a timeout. */
  readonly code: string | undefined;

  constructor(text: string, { status, errorCode, code }: Partial<Pick<HttpError, 'status' | 'errorCode' | 'code'>>) {
    super(text);
    this.status = status;
    this.errorCode = errorCode;
    this.code = code;
  }
}
