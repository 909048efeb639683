/** The link is up, but the hub was not let in. */
export class IdentifyFailedError extends Error {
  override readonly name = 'IdentifyFailedError';
}

/** A dial after whose failure no other attempt is made. */
export class TerminalDialError extends Error {
  override readonly name = 'TerminalDialError';
  readonly terminal = true;

  constructor(message = 'link cannot be re-established') {
    super(message);
  }
}

/** What an error of a dial or a broker may say besides its message. */
export interface FailureDetails {
  terminal?: boolean;
  reason?: string;
  verdict?: string;
  status?: number;
}

export function detailsOf(error: unknown): FailureDetails {
  const { terminal, reason, verdict, status } = (error ?? {}) as Record<string, unknown>;
  return {
    terminal: terminal === true,
    ...(typeof reason === 'string' && { reason }),
    ...(typeof verdict === 'string' && { verdict }),
    ...(typeof status === 'number' && { status }),
  };
}

export function textOf(error: unknown): string {
  return error instanceof Error ? error.message : String(error);
}
