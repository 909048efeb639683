/** A request that failed. It holds nothing that was sent and no answer, so it may be logged whole. */
export class HttpError extends Error {
  override readonly name = 'HttpError';
  /** Absent when no answer came. */
  readonly status: number | undefined;
  /** What the cloud calls the failure, for example "quilvane.auth.invalid.jwt". */
  readonly errorCode: string | undefined;
  /** Why no answer came: the network's own code, such as "ENOTFOUND", or "ECONNABORTED" when it took too long. */
  readonly code: string | undefined;

  constructor(text: string, { status, errorCode, code }: Partial<Pick<HttpError, 'status' | 'errorCode' | 'code'>>) {
    super(text);
    this.status = status;
    this.errorCode = errorCode;
    this.code = code;
  }
}
