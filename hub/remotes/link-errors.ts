/** The link was established, but the hub was refused. */
export class IdentifyFailedError extends Error {
  override readonly name = 'IdentifyFailedError';
}

/** A failed connection attempt that must not be repeated. */
export class TerminalDialError extends Error {
  override readonly name = 'TerminalDialError';
  readonly terminal = true;

  constructor(message = 'link cannot be re-established') {
    super(message);
  }
}

/** Details that an error of a connection attempt or a broker may have besides its message. */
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
